import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';

export const getBundledFileUrl = async (file: ImageSourcePropType) =>
  Asset.fromModule(file as number).uri;
