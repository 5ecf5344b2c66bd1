import { useEffect, useLayoutEffect, useState } from 'react';
import { Image, type ImageSourcePropType } from 'react-native';
import { toDisplayUrl } from '../../platform/files/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images } from '../../shell/theme';
import { findLocalCopy } from '../../widgets/media/useLocalCopy';
import type { Size } from './mapGeometry';

type Picture = { source: ImageSourcePropType; size: Size };
type LoadedPicture = Picture & { release: () => void };

/** Shown if the map's picture can't be loaded, because the pins need a picture to be placed on. */
const PLAIN_BACKGROUND: LoadedPicture = {
  source: Images.map,
  size: { width: 500, height: 500 },
  release() {},
};

/** After this time, the pins are shown on a plain background until the picture has loaded. */
const MAP_PICTURE_TIMEOUT_MS = 5000;

/**
 * Loads the map's picture from its copy on this device or, without a copy, from the server. If `mayDownload` is true, a
 * picture from the server is also saved on this device.
 */
async function loadPicture(pictureUrl: string, mayDownload: boolean): Promise<LoadedPicture> {
  const displayUrl = await toDisplayUrl(await findLocalCopy(pictureUrl, mayDownload));
  const release = () => displayUrl.release();
  const uri = displayUrl.url;
  return new Promise((resolve, reject) => {
    const handleSize = (width: number, height: number) =>
      resolve({ source: { uri }, size: { width, height }, release });
    Image.getSize(uri, handleSize, (error) => {
      release();
      reject(error);
    });
  });
}

/** Returns undefined while the picture loads, and a plain background if this fails or takes too long. */
export function useMapPicture(pictureUrl: string): Picture | undefined {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const mayDownload = useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false;
  const [picture, setPicture] = useState<LoadedPicture>();
  const isLoaded = picture !== undefined && picture !== PLAIN_BACKGROUND;

  // Load the picture when the map opens. If this fails, try again when the connection changes.
  useLayoutEffect(() => {
    if (isLoaded) return;
    let isCurrent = true;
    const loading = loadPicture(pictureUrl, mayDownload && isOnline);
    loading.then(
      (loaded) => (isCurrent ? setPicture(loaded) : loaded.release()),
      () => isCurrent && setPicture(PLAIN_BACKGROUND),
    );
    const timer = setTimeout(
      () => setPicture((current) => current ?? PLAIN_BACKGROUND),
      MAP_PICTURE_TIMEOUT_MS,
    );
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [pictureUrl, isLoaded, isOnline, mayDownload]);
  useEffect(() => picture?.release, [picture]);
  return picture;
}
