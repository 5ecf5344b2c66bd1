import { useEffect, useLayoutEffect, useState } from 'react';
import { Image, type ImageSourcePropType } from 'react-native';
import { shownAddress } from '../../platform/files/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images } from '../../shell/theme';
import { localCopy } from '../../widgets/media/useLocalCopy';
import type { Size } from './mapGeometry';

type Picture = { source: ImageSourcePropType; size: Size };
type Loaded = Picture & { release: () => void };

/** Without any picture there would be no pins, and no way into the lesson. */
const PLAIN: Loaded = {
  source: Images.map,
  size: { width: 500, height: 500 },
  release() {},
};

/** After so long the pins stand on the plain one, until the picture comes. */
const PATIENCE = 5000;

/** The device's copy of a map, which is fetched first if that is wished, else the server's picture. */
async function load(address: string, mayFetch: boolean): Promise<Loaded> {
  const file = await shownAddress(await localCopy(address, mayFetch));
  const release = () => file.release();
  const uri = file.shown;
  return new Promise((resolve, reject) => {
    const done = (width: number, height: number) =>
      resolve({ source: { uri }, size: { width, height }, release });
    Image.getSize(uri, done, (error) => {
      release();
      reject(error);
    });
  });
}

/** A plain one where there is no picture, or none for long. Nothing before that. */
export function useMapPicture(address: string): Picture | undefined {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const mayDownload = useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false;
  const [picture, setPicture] = useState<Loaded>();
  const isLoaded = picture !== undefined && picture !== PLAIN;

  // A change of the connection is worth another try.
  useLayoutEffect(() => {
    if (isLoaded) return;
    let isCurrent = true;
    const loading = load(address, mayDownload && isOnline);
    loading.then(
      (loaded) => (isCurrent ? setPicture(loaded) : loaded.release()),
      () => isCurrent && setPicture(PLAIN),
    );
    const clock = setTimeout(() => setPicture((now) => now ?? PLAIN), PATIENCE);
    return () => {
      isCurrent = false;
      clearTimeout(clock);
    };
  }, [address, isLoaded, isOnline, mayDownload]);
  useEffect(() => picture?.release, [picture]);
  return picture;
}
