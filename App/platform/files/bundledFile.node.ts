/** In tests, importing such a file gives its path within the project. */
export const bundledFile = async (file: string) => process.cwd() + file;
