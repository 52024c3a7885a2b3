import { formatTimeOfDay, HOUR_MS, localDay } from './time';

/** Test cases for the end of an event, shared by the app and the database tests. */
export const EVENT_END_CASES: [name: string, event: object, end: string | null][] = [
  ['same evening', { event_time: '18:00', end_time: '22:00' }, '2026-03-07T22:00'],
  ['past midnight', { event_time: '20:00', end_time: '02:00' }, '2026-03-08T02:00'],
  ['until the hour it began', { event_time: '10:00', end_time: '10:00' }, '2026-03-08T10:00'],
  ['an end alone', { end_time: '02:00' }, '2026-03-08T02:00'],
  ['a night without an end', { event_time: '22:30' }, '2026-03-08T04:00'],
  ['from six on', { event_time: '18:00' }, '2026-03-08T04:00'],
  ['an afternoon without an end', { event_time: '17:59' }, '2026-03-08T00:00'],
  ['seconds', { event_time: '09:30:00' }, '2026-03-08T00:00'],
  ['no times', {}, '2026-03-08T04:00'],
  ['days', { event_time: '09:00', end_date: '2026-03-09' }, '2026-03-10T00:00'],
  ['nights', { event_time: '19:00', end_date: '2026-03-09' }, '2026-03-10T04:00'],
  [
    'days with an end',
    { event_time: '09:00', end_date: '2026-03-09', end_time: '08:00' },
    '2026-03-09T08:00',
  ],
  ['a last day before the first', { end_date: '2026-03-01' }, '2026-03-08T04:00'],
  ['no day', { event_date: null }, null],
];

/** Returns the times of an event that started today and runs for 12 more hours, even past midnight. */
export function runningEventTimes() {
  const now = Date.now();
  const today = localDay(now);
  return {
    event_date: today,
    event_time: localDay(now - HOUR_MS) === today ? formatTimeOfDay(now - HOUR_MS) : '00:00',
    // An end before the start means the next day.
    end_time: formatTimeOfDay(now + 12 * HOUR_MS),
  };
}
