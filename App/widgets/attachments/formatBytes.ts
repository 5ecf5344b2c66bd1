const UNITS = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB'];
const UNIT_FACTOR = 1024;

/** Formats a file size, e.g. 1536 as "1.5 KB". */
export function formatBytes(bytes = 0) {
  if (!(bytes > 0)) return '0 Byte';
  let value = bytes;
  let unit = 0;
  while (value >= UNIT_FACTOR && unit < UNITS.length - 1) {
    value /= UNIT_FACTOR;
    unit += 1;
  }
  return `${Number(value.toFixed(1))} ${UNITS[unit]}`;
}
