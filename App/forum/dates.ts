import { format } from 'date-fns/format';
import { readServerDate } from '../storage/serverDate';

/** A date of the forum, as it is here; nothing for a text that is none. */
export function showDate(text: string | undefined, pattern = 'dd/MM/yy') {
  const date = readServerDate(text);
  return date ? format(new Date(date.getTime()), pattern) : '';
}
