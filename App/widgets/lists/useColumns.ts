import { useWindowDimensions } from 'react-native';
import { Look, Metrics } from '../../shell/theme';

const MOST_COLUMNS = 3;
/** From here on a single card has room for wider buttons behind it. */
const WIDE = 600;

/**
 * How many cards stand side by side in a list that fills the window, with how much room on either side of each; how wide
 * the list is, and the buttons of its rows.
 */
export function useColumns() {
  const { width: window } = useWindowDimensions();
  const width = Math.min(window, Look.width.page);
  const room = width - 2 * Metrics.marginHorizontal + Metrics.baseMargin;
  const fitting = Math.floor(room / (Look.width.card + Metrics.baseMargin));
  const columns = Math.min(MOST_COLUMNS, Math.max(1, fitting));
  const margin = columns > 1 ? Metrics.baseMargin / 2 : Metrics.marginHorizontal;
  const buttonWidth = columns === 1 && width > WIDE ? width / 7 : undefined;
  return { columns, width, margin, buttonWidth };
}
