import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import {
  Image,
  type ImageProps,
  type ImageResizeMode,
  type ImageSourcePropType,
} from 'react-native';
import { isRemote } from '../platform/files/fileNames';
import { useDisplayUrl } from '../platform/files/Utils';
import { whenIdle } from '../platform/whenIdle';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Lightbox } from './layers/Lightbox';
import { findLocalCopy } from './media/useLocalCopy';

type OfflineImageProps = Omit<ImageProps, 'source'> & {
  source: { uri?: string | null };
  /** Placeholder, shown if there is no picture or if it cannot be loaded. */
  offlineSource: ImageSourcePropType;
  offlineSourceResizeMode?: ImageResizeMode;
  /** Shown instead of the placeholder if the picture cannot be loaded although the app is online. */
  errorContent?: ReactNode;
  /** Whether a press opens the picture in full screen. */
  lightbox?: boolean;
  /** Called with the original size of the picture when it is known, or with (0, 0) if the picture cannot be loaded. */
  onSize?: (width: number, height: number) => void;
};

/** Pictures are loaded when the app is idle, but after this time at the latest. */
const MAX_IDLE_WAIT_MS = 300;

/** Some URLs are built by appending a file name that may be undefined. A URL with this ending has no picture. */
const MISSING_VALUE_SUFFIX = 'undefined';

/** Shows a picture from a server, or its downloaded copy if there is one. */
export function OfflineImage({ source, ...props }: OfflineImageProps) {
  const url = source.uri && !source.uri.endsWith(MISSING_VALUE_SUFFIX) ? source.uri : null;
  return <Picture key={url} url={url} {...props} />;
}

type PictureProps = Omit<OfflineImageProps, 'source'> & { url: string | null };

function Picture({
  url,
  offlineSource,
  errorContent,
  offlineSourceResizeMode,
  lightbox = false,
  onSize,
  ...otherProps
}: PictureProps) {
  const hasAccessibleName = !!(otherProps.alt || otherProps['aria-label']);
  const props = { role: hasAccessibleName ? ('img' as const) : undefined, ...otherProps };
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const mayDownload = useRead(StoreSelectors.getUserShouldDownloadMedia) ?? false;
  const [localUrl, setLocalUrl] = useState<string>();
  /**
   * Whether the app was online when the picture failed to load; undefined if it has not failed. When the app goes
   * online or offline, the picture is loaded again.
   */
  const [wasOnlineAtFailure, setWasOnlineAtFailure] = useState<boolean>();
  const hasFailed = wasOnlineAtFailure === isOnline;
  const displayUrl = useDisplayUrl(localUrl);

  // Keep the value from the first render: if the user changes the download setting, the visible pictures should not be
  // loaded again.
  const [initialMayDownload] = useState(mayDownload);
  useEffect(() => {
    if (!url) return;
    let isCurrent = true;
    // Wait until the app is idle: while the user scrolls fast, most pictures disappear before they would be loaded.
    void whenIdle(MAX_IDLE_WAIT_MS)
      .then(() => (isCurrent ? findLocalCopy(url, initialMayDownload) : undefined))
      .then((url) => isCurrent && setLocalUrl(url));
    return () => {
      isCurrent = false;
    };
  }, [url, initialMayDownload]);

  const reportSize = useEffectEvent((width: number, height: number) => onSize?.(width, height));
  const needsSize = onSize !== undefined;
  useEffect(() => {
    if (displayUrl && needsSize && (isOnline || !isRemote(displayUrl)))
      Image.getSize(displayUrl, reportSize, () => reportSize(0, 0));
  }, [displayUrl, needsSize, isOnline]);

  // Remove the tint: it would turn the placeholder into a block of one colour.
  const placeholder = { source: offlineSource, style: [props.style, { tintColor: undefined }] };
  if (hasFailed && isOnline && errorContent) return errorContent;
  if (!url || hasFailed) {
    const resizeMode = offlineSourceResizeMode ?? props.resizeMode;
    return <Image {...props} {...placeholder} resizeMode={resizeMode} />;
  }
  if (!isOnline && localUrl?.startsWith('http://')) return <Image {...props} {...placeholder} />;

  // Render the image even while its URL is still unknown, to avoid a layout shift later.
  const source = displayUrl ? { uri: displayUrl } : undefined;
  const picture = (
    <Image {...props} source={source} onError={() => setWasOnlineAtFailure(isOnline)} />
  );
  return lightbox && source ? (
    <Lightbox source={source} label={props.alt ?? props['aria-label']}>
      {picture}
    </Lightbox>
  ) : (
    picture
  );
}
