const GREY = '#d2d2d2';

/** The same colour, so that the page shines through; any way of writing that has no room for it stays as it is. */
export function withOpacity(color: string, opacity: number) {
  if (color.includes('rgba')) return `${color.slice(0, color.lastIndexOf(','))},${opacity})`;
  if (color.includes('rgb')) return `rgba${color.slice(color.indexOf('('), -1)},${opacity})`;
  return color;
}

/** Every other card carries the colour of its phase. */
export function stepTint(color: string, stepNo = 0) {
  const isKnown = color.includes('#') || color.includes('rgb');
  return stepNo % 2 === 1 && isKnown ? withOpacity(color, 0.675) : GREY;
}

const WHITE = '#ffffff';
const DARK = '#101828';

/** Red, green and blue from 0 to 255; nothing for a colour in other words. */
function channelsOf(color: string): number[] | undefined {
  const hex = /^#([\da-f]{6})/i.exec(color)?.[1];
  if (hex) return [0, 2, 4].map((at) => Number.parseInt(hex.slice(at, at + 2), 16));
  const parts = /^rgba?\((.+)\)/.exec(color)?.[1]?.split(',').slice(0, 3).map(Number);
  return parts?.length === 3 && parts.every(Number.isFinite) ? parts : undefined;
}

/** As the eye takes it, from 0 to 1. */
const brightnessOf = (channels: number[]) =>
  channels
    .map((channel) => ((channel / 255 + 0.055) / 1.055) ** 2.4)
    .reduce((sum, light, at) => sum + light * ([0.2126, 0.7152, 0.0722][at] ?? 0), 0);

/** What is drawn on a colour: white, unless dark reads better. */
export function inkOn(color: string) {
  const channels = channelsOf(color);
  // The brightness at which white and dark are equally far away.
  return channels && brightnessOf(channels) > 0.2 ? DARK : WHITE;
}
