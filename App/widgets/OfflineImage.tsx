import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import {
  Image,
  type ImageProps,
  type ImageResizeMode,
  type ImageSourcePropType,
} from 'react-native';
import { isRemote } from '../platform/files/fileNames';
import { useShownAddress } from '../platform/files/Utils';
import { whenIdle } from '../platform/whenIdle';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Lightbox } from './layers/Lightbox';
import { localCopy } from './media/useLocalCopy';

type OfflineImageProps = Omit<ImageProps, 'source'> & {
  source: { uri?: string | null };
  /** Stands in for a picture that is missing or cannot be had now. */
  offlineSource: ImageSourcePropType;
  offlineSourceResizeMode?: ImageResizeMode;
  /** Stands in for a picture that the server does not have. */
  missing?: ReactNode;
  /** A press shows the picture over the whole window. */
  lightbox?: boolean;
  /** Told how large the picture itself is, as soon as that is known: 0 by 0 when there is none. */
  onSize?: (width: number, height: number) => void;
};

/** How long a picture waits for a quiet moment. */
const LATEST_MS = 300;

/** Addresses put together from a missing value end in this. */
const NO_VALUE = 'undefined';

/** A picture from a server: the copy on this device when there is one. */
export function OfflineImage({ source, ...props }: OfflineImageProps) {
  const address = source.uri && !source.uri.endsWith(NO_VALUE) ? source.uri : null;
  return <Picture key={address} address={address} {...props} />;
}

type PictureProps = Omit<OfflineImageProps, 'source'> & { address: string | null };

function Picture({
  address,
  offlineSource,
  missing,
  offlineSourceResizeMode,
  lightbox = false,
  onSize,
  ...given
}: PictureProps) {
  const isNamed = !!(given.alt || given['aria-label']);
  const props = { role: isNamed ? ('img' as const) : undefined, ...given };
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const mayDownload = useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false;
  const [found, setFound] = useState<string>();
  /** Whether the app was online when the picture failed to load: a change is worth another try. */
  const [failedWhile, setFailedWhile] = useState<boolean>();
  const hasFailed = failedWhile === isOnline;
  const shown = useShownAddress(found);

  // Once for each address: a changed setting holds for the pictures that come after.
  const [download] = useState(mayDownload);
  useEffect(() => {
    if (!address) return;
    let isCurrent = true;
    // In a list that flies past, most pictures are gone before anybody could look at them.
    void whenIdle(LATEST_MS)
      .then(() => (isCurrent ? localCopy(address, download) : undefined))
      .then((place) => isCurrent && setFound(place));
    return () => {
      isCurrent = false;
    };
  }, [address, download]);

  const measured = useEffectEvent((width: number, height: number) => onSize?.(width, height));
  const isMeasured = onSize !== undefined;
  useEffect(() => {
    if (shown && isMeasured && (isOnline || !isRemote(shown)))
      Image.getSize(shown, measured, () => measured(0, 0));
  }, [shown, isMeasured, isOnline]);

  // In its own colours: tinted, it would be a mere block.
  const standIn = { source: offlineSource, style: [props.style, { tintColor: undefined }] };
  if (hasFailed && isOnline && missing) return missing;
  if (!address || hasFailed) {
    const resizeMode = offlineSourceResizeMode ?? props.resizeMode;
    return <Image {...props} {...standIn} resizeMode={resizeMode} />;
  }
  if (!isOnline && found?.startsWith('http://')) return <Image {...props} {...standIn} />;

  // Without an address yet it takes its room already, so that nothing jumps.
  const source = shown ? { uri: shown } : undefined;
  const picture = <Image {...props} source={source} onError={() => setFailedWhile(isOnline)} />;
  return lightbox && source ? (
    <Lightbox source={source} label={props.alt ?? props['aria-label']}>
      {picture}
    </Lightbox>
  ) : (
    picture
  );
}
