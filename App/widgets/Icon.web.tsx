import { getIconAttributes, type IconProps } from './getIconAttributes';

export type { IconName, IconProps } from './getIconAttributes';

// Uses the browser's own SVG elements, because loading `react-native-svg` would delay the first page.
export function Icon(props: IconProps) {
  const { path, size, ...svgProps } = getIconAttributes(props);
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      aria-hidden
      style={{ display: 'block', flex: 'none' }}
      {...svgProps}
    >
      <path d={path} />
    </svg>
  );
}
