import { UTCDateMini as UTCDate } from '@date-fns/utc/date/mini';
import { format } from 'date-fns/format';

/** Formats "08:30" as "8:30 AM". Returns '' if the time is missing or malformed. */
export function formatTime(time: string | null | undefined): string {
  const date = new UTCDate(`1970-01-01T${time}Z`);
  return time && !Number.isNaN(date.getTime()) ? format(date, 'h:mm a') : '';
}

export const formatTimeSpan = (start: string, end = '') =>
  start && end ? `${start} - ${end}` : start;
