import { useEffect, useState } from 'react';
import { isRemote } from '../../platform/files/fileNames';
import { ensureDownloaded, getOfflineFilePathFromUrl } from '../../platform/files/Utils';
import { withTimeoutAndRetry } from '../../services/request';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';

/**
 * Returns the URL of the file's copy on this device, or `url` itself if there is none. With `mayDownload`, a
 * missing copy is downloaded first. If iOS interrupts the download because the user has left the app, it is repeated.
 */
export const findLocalCopy = (url: string, mayDownload = false) =>
  (mayDownload
    ? withTimeoutAndRetry({ isReadOnly: true }, () => ensureDownloaded(url))
    : getOfflineFilePathFromUrl(url)
  ).catch(() => url);

/**
 * Returns the URL of the file's copy on this device, or `url` itself if there is none; undefined during the search.
 * The search is repeated when the app goes online or offline.
 */
export function useLocalCopy(url: string, mayDownload = false) {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const [found, setFound] = useState<{ url: string; localUrl: string }>();
  // Keep the value from the first render: if the user changes the download setting, this should only affect files that
  // are shown later.
  const [shouldDownload] = useState(mayDownload);
  useEffect(() => {
    if (!isRemote(url)) return;
    let isCurrent = true;
    void findLocalCopy(url, shouldDownload && isOnline).then(
      (localUrl) => isCurrent && setFound({ url, localUrl }),
    );
    return () => {
      isCurrent = false;
    };
  }, [url, shouldDownload, isOnline]);
  if (!isRemote(url)) return url;
  return found?.url === url ? found.localUrl : undefined;
}
