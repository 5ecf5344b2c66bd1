import type { CSSProperties } from 'react';
import { Fonts, Look, Metrics } from '../../shell/theme';

/** Makes the browser's `select` and `input` elements look like the app's text fields. */
export const browserFieldStyle: CSSProperties = {
  flex: 1,
  minWidth: 0,
  minHeight: Look.minTouchSize,
  // The negative margin covers the border of the box around the field, so that a press on the border also focuses the
  // field.
  margin: '-1px 0',
  padding: `0 ${Metrics.formMargin}px`,
  border: 0,
  outline: 0,
  appearance: 'none',
  background: 'transparent',
  fontFamily: '-apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, Helvetica, Arial, sans-serif',
  fontSize: Fonts.size.input,
};
