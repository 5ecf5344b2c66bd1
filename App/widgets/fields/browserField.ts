import type { CSSProperties } from 'react';
import { Fonts, Look, Metrics } from '../../shell/theme';

/** The browser's own controls inside a drawn field: they look like the text fields beside them. */
export const browserField: CSSProperties = {
  flex: 1,
  minWidth: 0,
  minHeight: Look.touch,
  // Over the border of the field around it, so that all of that can be pressed.
  margin: '-1px 0',
  padding: `0 ${Metrics.formMargin}px`,
  border: 0,
  outline: 0,
  appearance: 'none',
  background: 'transparent',
  fontFamily: '-apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, Helvetica, Arial, sans-serif',
  fontSize: Fonts.size.input,
};
