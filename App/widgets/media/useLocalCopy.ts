import { useEffect, useState } from 'react';
import { isRemote } from '../../platform/files/fileNames';
import { copyOnDevice, getOfflineFilePathFromUrl } from '../../platform/files/Utils';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';

/** Where a file is to be taken from: its copy on this device, which is fetched first if that is wished, else its own address. */
export const localCopy = (address: string, mayDownload = false) =>
  (mayDownload ? copyOnDevice : getOfflineFilePathFromUrl)(address).catch(() => address);

/** Nothing while that is being found out. It is looked up again when the network comes or goes. */
export function useLocalCopy(address: string, mayDownload = false) {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const [found, setFound] = useState<{ address: string; place: string }>();
  // A changed setting holds for what is shown after it.
  const [download] = useState(mayDownload);
  useEffect(() => {
    if (!isRemote(address)) return;
    let isCurrent = true;
    void localCopy(address, download && isOnline).then(
      (place) => isCurrent && setFound({ address, place }),
    );
    return () => {
      isCurrent = false;
    };
  }, [address, download, isOnline]);
  if (!isRemote(address)) return address;
  return found?.address === address ? found.place : undefined;
}
