import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';

/** Returns the address of a file that is part of the app. */
export async function bundledFile(file: ImageSourcePropType) {
  const shipped = Asset.fromModule(file as number);
  // On Android, a bundled picture has no file, and `shipped.uri` is only its resource name. For an asset that is
  // created from this name, `downloadAsync` creates a file.
  const asset = shipped.uri.includes(':') ? shipped : Asset.fromURI(shipped.uri);
  await asset.downloadAsync();
  return asset.localUri ?? asset.uri;
}
