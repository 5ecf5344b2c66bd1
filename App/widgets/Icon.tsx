import Svg, { Path } from 'react-native-svg';
import { type IconProps, iconSettings } from './iconSettings';

export type { IconName, IconProps } from './iconSettings';

export function Icon(props: IconProps) {
  const { path, size, ...svgProps } = iconSettings(props);
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden {...svgProps}>
      <Path d={path} />
    </Svg>
  );
}
