/*
 * Checks when events start and end, and the arithmetic on calendar days. The tables run in the
 * time zone of the test process, while the last test starts separate processes to show that the
 * zone of the device makes no difference.
 */
import { execFileSync } from 'node:child_process';
import { EVENT_END_CASES } from './testing';
import { addDays, eventEnd, eventStart, instantAt, likelyEnd, localDay } from './time';

/**
 * Text without an offset is read in the zone of the test process, so the expected values fit only
 * if that zone is two hours ahead of UTC.
 */
const local = (text: string | null) => (text ? new Date(text) : null);

// The case is spread after the default day, so it can replace it: "no day" sets `event_date` to
// null.
test.each(EVENT_END_CASES)('eventEnd: %s', (_, event, end) =>
  expect(eventEnd({ event_date: '2026-03-07', ...event })).toEqual(local(end)),
);

// At 09:30 the probable end is four hours later, 13:30. An event without a time starts at 20:00,
// which counts as a night, so it lasts until 04:00.
test.each<[string, object | null, string | null, string | null]>([
  [
    'a morning event without an end',
    { event_date: '2026-03-07', event_time: '09:30:00' },
    '2026-03-07T09:30',
    '2026-03-07T13:30',
  ],
  ['an event without a time', { event_date: '2026-03-07' }, '2026-03-07T20:00', '2026-03-08T04:00'],
  [
    'an exhibition',
    { event_date: '2026-03-07', event_time: '10:00', end_date: '2026-03-09' },
    '2026-03-07T10:00',
    '2026-03-10T00:00',
  ],
  ['an invalid date', { event_date: '2026-02-30' }, null, null],
  ['nothing', null, null, null],
])('eventStart and likelyEnd: %s', (_, event, start, end) => {
  expect(eventStart(event)).toEqual(local(start));
  expect(likelyEnd(event)).toEqual(local(end));
});

test('calculates calendar days around midnight and New Year', () => {
  expect(localDay(new Date(2026, 11, 31, 23, 59))).toBe('2026-12-31');
  expect([addDays('2026-12-31', 1), addDays('2026-03-01', -1)]).toEqual(['2027-01-01', '2026-02-28']);
  expect(instantAt('2026-03-07')).toEqual(new Date(2026, 2, 7));
});

test.each(['Europe/London', 'America/Los_Angeles', 'Australia/Sydney'])(
  'uses South African time on a device in %s',
  (TZ) => {
    // The zone is set in the environment of a new process, before any date is created there. The
    // relative paths need the project root as the working directory.
    const output = execFileSync(
      process.execPath,
      [
        'node_modules/tsx/dist/cli.mjs',
        '-e',
        `import { formatTimeOfDay, formatDay, eventEnd, eventStart, localDay, weekdayOf } from './src/core/time/time';
       const event = { event_date: '2026-03-07', event_time: '20:00', end_time: '02:00' };
       const start = eventStart(event)!;
       console.log(start.toISOString(), eventEnd(event)!.toISOString(), localDay(start), formatTimeOfDay(start),
         weekdayOf('2026-03-07'), formatDay('2026-03-07', { weekday: 'long', day: 'numeric' }, 'en-US'));`,
      ],
      { env: { ...process.env, TZ }, encoding: 'utf8' },
    );
    // 20:00 in South Africa is 18:00 UTC. The end at 02:00 comes before the start, so it moves to
    // the next day, which is midnight UTC.
    expect(output.trim()).toBe(
      '2026-03-07T18:00:00.000Z 2026-03-08T00:00:00.000Z 2026-03-07 20:00 6 7 Saturday',
    );
  },
);
