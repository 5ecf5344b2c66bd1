import { Colors, Metrics } from '../shell/theme';
import { iconPaths } from './iconPaths';

export type IconName = keyof typeof iconPaths;

export type IconProps = {
  name: IconName;
  size?: number;
  color?: string;
  /** Fills the shape, for a star or a heart that is set. */
  fill?: string;
  strokeWidth?: number;
};

export const iconSettings = ({
  name,
  size = Metrics.icons.small,
  color = Colors.darkBlue,
  fill = 'none',
  strokeWidth = 1.75,
}: IconProps) => ({
  path: iconPaths[name],
  size,
  stroke: color,
  fill,
  strokeWidth,
  strokeLinecap: 'round' as const,
  strokeLinejoin: 'round' as const,
});
