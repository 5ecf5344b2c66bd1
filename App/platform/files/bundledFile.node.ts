/** In tests, the import of a picture or sound gives its path within the project. */
export const bundledFile = async (file: string) => process.cwd() + file;
