import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';

/** Returns the address of a file that is part of the app. */
export async function getBundledFileUrl(file: ImageSourcePropType) {
  const bundledAsset = Asset.fromModule(file as number);
  // On Android, a bundled picture has no file, and `bundledAsset.uri` is only its resource name. For an asset that is
  // created from this name, `downloadAsync` creates a file.
  const asset = bundledAsset.uri.includes(':') ? bundledAsset : Asset.fromURI(bundledAsset.uri);
  await asset.downloadAsync();
  return asset.localUri ?? asset.uri;
}
