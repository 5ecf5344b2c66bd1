import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';

/** Where a file that ships with the app can be read. */
export async function bundledFile(file: ImageSourcePropType) {
  const shipped = Asset.fromModule(file as number);
  // Android names bundled pictures as resources; only by its name alone is one copied out as a file.
  const asset = shipped.uri.includes(':') ? shipped : Asset.fromURI(shipped.uri);
  await asset.downloadAsync();
  return asset.localUri ?? asset.uri;
}
