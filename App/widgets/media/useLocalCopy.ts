import { useEffect, useState } from 'react';
import { downloadFile, getOfflineFilePathFromUrl } from '../../platform/Utils';

/**
 * Where a file is to be taken from: its copy on this device, which is fetched first if that is wished, else its own
 * address. Nothing while that is being found out.
 */
export function useLocalCopy(address: string, mayDownload: boolean) {
  const [found, setFound] = useState<string>();
  // A changed setting holds for what is shown after it.
  const [download] = useState(mayDownload);
  useEffect(() => {
    let isCurrent = true;
    const locate = async () => {
      const copy = await getOfflineFilePathFromUrl(address).catch(() => address);
      if (!download || copy !== address) return copy;
      return downloadFile(address).catch(() => address);
    };
    void locate().then((place) => isCurrent && setFound(place));
    return () => {
      isCurrent = false;
    };
  }, [address, download]);
  return found;
}
