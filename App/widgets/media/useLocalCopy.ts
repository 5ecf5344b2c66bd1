import { useEffect, useState } from 'react';
import { isRemote } from '../../platform/fileNames';
import { downloadFile, getOfflineFilePathFromUrl } from '../../platform/Utils';
import { useOnline } from '../useOnline';

/** Where a file is to be taken from: its copy on this device, which is fetched first if that is wished, else its own address. */
export async function localCopy(address: string, mayDownload: boolean) {
  const copy = await getOfflineFilePathFromUrl(address).catch(() => address);
  if (!mayDownload || !isRemote(copy)) return copy;
  return downloadFile(address).catch(() => address);
}

/** Nothing while that is being found out. It is looked up again when the network comes or goes. */
export function useLocalCopy(address: string, mayDownload: boolean) {
  const isOnline = useOnline();
  const [found, setFound] = useState<string>();
  // A changed setting holds for what is shown after it.
  const [download] = useState(mayDownload);
  useEffect(() => {
    let isCurrent = true;
    void localCopy(address, download && isOnline).then((place) => isCurrent && setFound(place));
    return () => {
      isCurrent = false;
    };
  }, [address, download, isOnline]);
  return found;
}
