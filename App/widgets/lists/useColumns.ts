import { useWindowDimensions } from 'react-native';
import { Look, Metrics } from '../../shell/theme';

const MAX_COLUMNS = 3;
/** If a list with one column is wider than this, the swipe buttons of its cards are wider, too. */
const WIDE_LIST_WIDTH = 600;

/**
 * Layout of a list of cards that fills the window: the number of columns, the width of the list, the horizontal margin
 * of each card, and the width of the swipe buttons behind it (undefined for the default width).
 */
export function useColumns() {
  const { width: windowWidth } = useWindowDimensions();
  const width = Math.min(windowWidth, Look.width.page);
  const availableWidth = width - 2 * Metrics.marginHorizontal + Metrics.baseMargin;
  const fittingColumns = Math.floor(availableWidth / (Look.width.card + Metrics.baseMargin));
  const columns = Math.min(MAX_COLUMNS, Math.max(1, fittingColumns));
  const margin = columns > 1 ? Metrics.baseMargin / 2 : Metrics.marginHorizontal;
  const buttonWidth = columns === 1 && width > WIDE_LIST_WIDTH ? width / 7 : undefined;
  return { columns, width, margin, buttonWidth };
}
