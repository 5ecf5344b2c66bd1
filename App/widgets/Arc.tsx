import Svg, { Circle } from 'react-native-svg';
import { type ArcProps, arcSettings } from './arcSettings';

export const Arc = (props: ArcProps) => (
  <Svg width={props.size} height={props.size}>
    <Circle {...arcSettings(props)} />
  </Svg>
);
