import Svg, { Path } from 'react-native-svg';
import { getIconAttributes, type IconProps } from './getIconAttributes';

export type { IconName, IconProps } from './getIconAttributes';

export function Icon(props: IconProps) {
  const { path, size, ...svgProps } = getIconAttributes(props);
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden {...svgProps}>
      <Path d={path} />
    </Svg>
  );
}
