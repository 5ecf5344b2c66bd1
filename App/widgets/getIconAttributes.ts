import { Colors, Metrics } from '../shell/theme';
import { iconPaths } from './iconPaths';

export type IconName = keyof typeof iconPaths;

export type IconProps = {
  name: IconName;
  size?: number;
  color?: string;
  /** Fill colour, e.g. of a selected star. By default, only the outline is drawn. */
  fill?: string;
  strokeWidth?: number;
};

export const getIconAttributes = ({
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
