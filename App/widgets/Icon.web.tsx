import { type IconProps, iconSettings } from './iconSettings';

export type { IconName, IconProps } from './iconSettings';

// The browser draws these itself: the first page does without the drawing library.
export function Icon(props: IconProps) {
  const { path, size, ...line } = iconSettings(props);
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      aria-hidden
      style={{ display: 'block', flex: 'none' }}
      {...line}
    >
      <path d={path} />
    </svg>
  );
}
