import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';

export const bundledFile = async (file: ImageSourcePropType) =>
  Asset.fromModule(file as number).uri;
