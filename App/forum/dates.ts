import { format } from 'date-fns/format';
import { readServerDate } from '../storage/serverDate';

/**
 * Formats a server date in the device's time zone; returns '' if the text is not a date. `defaultTimeZone` is used if
 * the text has no time zone: 'Z' for UTC, or '' for the device's time zone.
 */
export function formatDate(text: string | undefined, pattern = 'dd/MM/yy', defaultTimeZone = '') {
  const date = readServerDate(text, defaultTimeZone);
  return date ? format(new Date(date.getTime()), pattern) : '';
}
