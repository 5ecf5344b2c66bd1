import { afterEach, expect, test } from 'vitest';
import { dayForField, dayForServer, shownDay } from './hubDays';

const zone = process.env.TZ;
afterEach(() => {
  process.env.TZ = zone;
});

test.each(['America/Los_Angeles', 'UTC', 'Pacific/Auckland'])(
  'the first day of a hub is the same day in %s, however often it is edited',
  (place) => {
    process.env.TZ = place;
    const stored = '2021-03-05T00:00:00Z';
    expect(shownDay(stored)).toBe('5 Mar 2021');
    expect(dayForServer(dayForField(stored) ?? new Date())).toBe(stored);
  },
);
