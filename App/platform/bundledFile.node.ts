import type { ImageSourcePropType } from 'react-native';

/** In tests, the file's path from the project's folder stands for it. */
export const bundledFile = async (file: ImageSourcePropType) => `${process.cwd()}${String(file)}`;
