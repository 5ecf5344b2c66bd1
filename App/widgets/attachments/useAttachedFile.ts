import { useEffect, useState } from 'react';
import { getFileSize, getOfflineFilePathFromUrl } from '../../platform/Utils';
import type { AttachmentFile } from '../../storage/submissions';

const isRemote = (address: string) => address.startsWith('http');

/** Where an attached file is and how large; nothing while that is being found out. */
export function useAttachedFile({ path, size = 0 }: AttachmentFile) {
  const [found, setFound] = useState<{ address: string; size: number }>();
  useEffect(() => {
    if (!isRemote(path)) return;
    let isCurrent = true;
    const locate = async () => {
      const address = await getOfflineFilePathFromUrl(path);
      const bytes = isRemote(address) ? 0 : await getFileSize(address).catch(() => 0);
      if (isCurrent) setFound({ address, size: bytes || size });
    };
    locate().catch(() => {});
    return () => {
      isCurrent = false;
    };
  }, [path, size]);
  return isRemote(path) ? found : { address: path, size };
}
