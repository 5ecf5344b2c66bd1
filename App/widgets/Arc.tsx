import Svg, { Circle } from 'react-native-svg';
import { type ArcProps, getArcAttributes } from './getArcAttributes';

export const Arc = (props: ArcProps) => (
  <Svg width={props.size} height={props.size}>
    <Circle {...getArcAttributes(props)} />
  </Svg>
);
