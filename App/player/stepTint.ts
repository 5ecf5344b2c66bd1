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
