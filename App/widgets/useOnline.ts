import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';

/** Whether the app is online, unless the page says it otherwise. */
export function useOnline(told?: boolean) {
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  return told ?? isOnline;
}
