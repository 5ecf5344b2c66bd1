import { useEffect, useState } from 'react';
import { Image, type ImageSourcePropType } from 'react-native';
import { useShownAddress } from '../../platform/files/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images } from '../../shell/theme';
import { useLocalCopy } from '../../widgets/media/useLocalCopy';
import type { Size } from './mapGeometry';

type Picture = { source: ImageSourcePropType; size: Size };

/** Without any picture there would be no pins, and no way into the lesson. */
const PLAIN: Picture = { source: Images.map, size: { width: 500, height: 500 } };

/** The device's copy of a map, else the server's picture, else a plain one. Nothing while it is being fetched. */
export function useMapPicture(address: string): Picture | undefined {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const mayDownload = useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false;
  const [picture, setPicture] = useState<Picture>();
  const shown = useShownAddress(useLocalCopy(address, mayDownload));
  const isLoaded = picture !== undefined && picture !== PLAIN;

  // A change of the connection is worth another try.
  useEffect(() => {
    if (!shown || isLoaded) return;
    let isCurrent = true;
    const show = (loaded: Picture) => isCurrent && setPicture(loaded);
    Image.getSize(
      shown,
      (width, height) => show({ source: { uri: shown }, size: { width, height } }),
      () => show(PLAIN),
    );
    return () => {
      isCurrent = false;
    };
  }, [shown, isLoaded, isOnline]);
  return picture;
}
