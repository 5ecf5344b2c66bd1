export type ArcProps = { size: number; thickness: number; color: string; fraction: number };

/**
 * Returns the attributes of an SVG circle that shows only an arc: its outline is a single dash, which starts at the
 * top.
 */
export function getArcAttributes({ size, thickness, color, fraction }: ArcProps) {
  const r = (size - thickness) / 2;
  const length = 2 * Math.PI * r;
  return {
    cx: size / 2,
    cy: size / 2,
    r,
    fill: 'none',
    stroke: color,
    strokeWidth: thickness,
    strokeDasharray: `${length * fraction} ${length}`,
    transform: `rotate(-90 ${size / 2} ${size / 2})`,
  };
}
