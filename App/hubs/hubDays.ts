import { format } from 'date-fns/format';
import { readLessonDate } from '../storage/serverDate';

type ServerDay = string | null | undefined;

// The first and the last day of a hub are days of the calendar, stored as their midnight in UTC. Read in the time of the
// device, they would be the day before in half of the world, and one more day earlier after every edit.

/** "5 Mar 2021" */
export function shownDay(text: ServerDay) {
  const day = readLessonDate(text);
  return day ? format(day, 'd MMM yyyy') : '';
}

/** For a date field, which knows only the time of the device. */
export function dayForField(text: ServerDay) {
  const day = readLessonDate(text);
  return day ? new Date(day.getFullYear(), day.getMonth(), day.getDate()) : null;
}

/** The day that a field holds, as the service keeps it. */
export const dayForServer = (date: Date) => `${format(date, 'yyyy-MM-dd')}T00:00:00Z`;
