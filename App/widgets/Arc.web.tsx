import { type ArcProps, getArcAttributes } from './getArcAttributes';

// Uses the browser's own SVG elements: loading `react-native-svg` would delay the first page, which shows progress
// rings.
export const Arc = (props: ArcProps) => (
  <svg width={props.size} height={props.size} style={{ display: 'block' }}>
    <circle {...getArcAttributes(props)} />
  </svg>
);
