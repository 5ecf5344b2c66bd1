/** In tests, the import of a picture or sound gives its path within the project. */
export const getBundledFileUrl = async (file: string) => process.cwd() + file;
