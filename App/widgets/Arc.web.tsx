import { type ArcProps, arcSettings } from './arcSettings';

// Without the drawing library, as the first page has rings.
export const Arc = (props: ArcProps) => (
  <svg width={props.size} height={props.size} style={{ display: 'block' }}>
    <circle {...arcSettings(props)} />
  </svg>
);
