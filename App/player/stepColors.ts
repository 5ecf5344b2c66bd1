const GREY = '#d2d2d2';

/** Returns the colour with this opacity. Colours that aren't written as `rgb` or `rgba` are returned unchanged. */
export function withOpacity(color: string, opacity: number) {
  if (color.includes('rgba')) return `${color.slice(0, color.lastIndexOf(','))},${opacity})`;
  if (color.includes('rgb')) return `rgba${color.slice(color.indexOf('('), -1)},${opacity})`;
  return color;
}

/** Returns the phase's colour for odd steps, and grey for even steps and for colours in an unknown format. */
export function getStepColor(color: string, stepNo = 0) {
  const isKnownFormat = color.includes('#') || color.includes('rgb');
  return stepNo % 2 === 1 && isKnownFormat ? withOpacity(color, 0.675) : GREY;
}

const WHITE = '#ffffff';
const DARK = '#101828';

/** Returns red, green and blue from 0 to 255, or undefined if the colour isn't written as hex or `rgb`. */
function channelsOf(color: string): number[] | undefined {
  const hex = /^#([\da-f]{6})/i.exec(color)?.[1];
  if (hex) return [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16));
  const parts = /^rgba?\((.+)\)/.exec(color)?.[1]?.split(',').slice(0, 3).map(Number);
  return parts?.length === 3 && parts.every(Number.isFinite) ? parts : undefined;
}

/** Returns the relative luminance (the perceived brightness), from 0 for black to 1 for white. */
const luminanceOf = (channels: number[]) =>
  channels
    .map((channel) => ((channel / 255 + 0.055) / 1.055) ** 2.4)
    .reduce((sum, value, index) => sum + value * ([0.2126, 0.7152, 0.0722][index] ?? 0), 0);

/** Returns the text colour for a background: white, unless dark text has more contrast. */
export function textColorOn(color: string) {
  const channels = channelsOf(color);
  // At this luminance, white and dark text have the same contrast.
  return channels && luminanceOf(channels) > 0.2 ? DARK : WHITE;
}
