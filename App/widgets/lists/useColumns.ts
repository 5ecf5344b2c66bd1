import { useWindowDimensions } from 'react-native';
import { Look, Metrics } from '../../shell/theme';

const MOST_COLUMNS = 3;

/** How many cards stand side by side in a list that fills the window, and how wide the list is. */
export function useColumns() {
  const { width: window } = useWindowDimensions();
  const width = Math.min(window, Look.width.page);
  const room = width - 2 * Metrics.marginHorizontal + Metrics.baseMargin;
  const fitting = Math.floor(room / (Look.width.card + Metrics.baseMargin));
  return { columns: Math.min(MOST_COLUMNS, Math.max(1, fitting)), width };
}
