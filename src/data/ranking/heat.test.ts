/*
 * Checks the heat score at the limits of its time steps, then with end dates, and finally the
 * order and badge built from it. Apart from one engagement check, the current time is passed in,
 * so results don't depend on the day of the run. The events in the first table have no time, and
 * the expected values treat them as starting at 20:00.
 */
import { HOUR_MS } from '../../core/time/time';
import { heatLabel, heatScore, rankByHeat } from './heat';

const start = new Date('2026-03-07T20:00').getTime();

test.each([
  [8, Number.NEGATIVE_INFINITY],
  [7, 40],
  [0, 40],
  [-6, 30],
  [-6 - 1 / HOUR_MS, 15],
  [-24, 15],
  [-72, 6],
  [-168, 0],
])('heatScore: %d hours after the start it is %d', (hours, bonus) =>
  expect(heatScore({ event_date: '2026-03-07' }, start + hours * HOUR_MS)).toBe(bonus),
);

test.each([
  [
    'a festival on its second day',
    { event_date: '2026-03-06', event_time: '12:00', end_date: '2026-03-08' },
    40,
  ],
  ['a market all day long', { event_date: '2026-03-07', event_time: '08:00', end_time: '23:00' }, 40],
  ['an exhibition over several weeks', { event_date: '2026-03-01', end_date: '2026-03-28' }, 0],
  ['a festival that is over', { event_date: '2026-03-04', end_date: '2026-03-06' }, Number.NEGATIVE_INFINITY],
])('heatScore: %s', (_, event, bonus) => expect(heatScore(event, start)).toBe(bonus));

test('ranks people at the event above engagement, without past events', () => {
  // Without a date there is no time bonus: 8 · ln(1 + 90 + 9) ≈ 36.84.
  expect(heatScore({ vibe_count: 90, going: 9 })).toBeCloseTo(36.84, 2);
  const over = { event_date: '2026-03-06' };
  const liked = { going: 50 };
  const busy = { here_count: 5 };
  expect(rankByHeat([over, liked, busy], start)).toEqual([busy, liked]);
  expect([{ going: 20, here_count: 1 }, { going: 20 }, { going: 8 }, { going: 7 }].map(heatLabel)).toEqual([
    { text: '1 here now', live: true },
    { text: 'Filling fast', live: false },
    { text: 'Catching on', live: false },
    null,
  ]);
});
