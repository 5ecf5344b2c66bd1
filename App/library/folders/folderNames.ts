export const FOLDER_NAME_LENGTH = 32;
