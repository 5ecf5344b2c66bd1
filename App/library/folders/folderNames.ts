export const MAX_FOLDER_NAME_LENGTH = 32;
