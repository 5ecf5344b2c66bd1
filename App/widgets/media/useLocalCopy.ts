import { useEffect, useState } from 'react';
import { isRemote } from '../../platform/files/fileNames';
import { ensureDownloaded, getOfflineFilePathFromUrl } from '../../platform/files/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';

/**
 * Returns the URL of the file's copy on this device, or `address` itself if there is none. With `mayDownload`, a
 * missing copy is downloaded first.
 */
export const localCopy = (address: string, mayDownload = false) =>
  (mayDownload ? ensureDownloaded : getOfflineFilePathFromUrl)(address).catch(() => address);

/**
 * Returns the URL of the file's copy on this device, or `address` itself if there is none; undefined during the search.
 * The search is repeated when the app goes online or offline.
 */
export function useLocalCopy(address: string, mayDownload = false) {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const [found, setFound] = useState<{ address: string; url: string }>();
  // Keep the first value: a changed setting should only affect files that are shown later.
  const [download] = useState(mayDownload);
  useEffect(() => {
    if (!isRemote(address)) return;
    let isCurrent = true;
    void localCopy(address, download && isOnline).then(
      (url) => isCurrent && setFound({ address, url }),
    );
    return () => {
      isCurrent = false;
    };
  }, [address, download, isOnline]);
  if (!isRemote(address)) return address;
  return found?.address === address ? found.url : undefined;
}
