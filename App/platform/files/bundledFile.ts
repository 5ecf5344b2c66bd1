import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';

/** Returns the address of a file that ships with the app. */
export async function bundledFile(file: ImageSourcePropType) {
  const shipped = Asset.fromModule(file as number);
  // On Android, a bundled picture is a resource. Only an asset that is made from the resource's name is copied to a file.
  const asset = shipped.uri.includes(':') ? shipped : Asset.fromURI(shipped.uri);
  await asset.downloadAsync();
  return asset.localUri ?? asset.uri;
}
