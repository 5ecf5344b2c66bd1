import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';

/** Whether the next member becomes an educator: always the first one, since every learner needs somebody. */
export function useAddsEducator() {
  const isChosen = useRead(StoreSelectors.getUiHubsAddingEducator);
  const educators = useRead(StoreSelectors.getHubsEducators);
  return isChosen || educators.length === 0;
}
