/** In tests a file that ships with the app is imported as its path from the project's folder. */
export const bundledFile = async (file: string) => process.cwd() + file;
