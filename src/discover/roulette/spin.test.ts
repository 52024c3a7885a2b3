import type { Event } from '../../data/records';
import { finalAngle, type RouletteSegment, rouletteCandidates, segmentIndexOf, wheelTickTimes } from './spin';

const now = new Date('2026-03-07T21:00+02:00');
const event = (id: string, row: Partial<Event> = {}) =>
  ({
    id,
    status: 'published',
    event_date: '2026-03-07',
    event_time: '20:00',
    category: 'music',
    ...row,
  }) as Event;

const events = [
  event('running'),
  event('over', { event_time: '10:00', end_time: '12:00' }),
  event('off', { status: 'cancelled' }),
  event('closed', { is_sold_out: true }),
  event('full', { capacity: 40, going: 40 }),
  event('jazz', { category: 'art', categories: ['jazz'], event_date: '2026-03-09' }),
  event('food', { category: 'food' }),
  event('code', { category: 'gaming', categories: ['hackathon'] }),
];

test.each<[RouletteSegment, string[]]>([
  ['all', ['running', 'food', 'code']],
  ['music', ['running']],
  ['art', ['jazz']],
  ['tech', ['code']],
  ['comedy', []],
])('candidates for "%s": %j', (chosen, ids) =>
  expect(rouletteCandidates(events, chosen, null, now).map(({ id }) => id)).toEqual(ids),
);

test('offers events tonight, or else this week, or else later', () => {
  const here = { lat: -26.2, lon: 28 };
  const [pretoria, durban] = [
    { lat: -25.75, lon: 28.23 },
    { lat: -29.86, lon: 31.02 },
  ];
  const wheel = [
    event('tonight', pretoria),
    event('this morning', { ...here, event_time: '08:00' }),
    event('for weeks', { ...here, event_date: '2026-02-20', end_date: '2026-03-28' }),
    event('far tonight', durban),
    event('thursday', { ...here, event_date: '2026-03-12' }),
    event('in april', { ...here, event_date: '2026-04-12' }),
  ];
  const offered = (from: number) =>
    rouletteCandidates(wheel.slice(from), 'all', here, now).map(({ id }) => id);
  expect([0, 1, 5].map(offered)).toEqual([['tonight'], ['thursday'], ['in april']]);
  expect(rouletteCandidates(wheel.slice(3, 4), 'all', here, now)).toHaveLength(1);
});

test.each<[string | null, RouletteSegment, number]>([
  ['comedy', 'all', 1476],
  ['Music', 'all', 1764],
  ['travel', 'all', 1800],
  [null, 'food', 1620],
])('an event of %s for "%s" rotates the wheel by %d degrees', (category, chosen, angle) =>
  expect(finalAngle(segmentIndexOf({ category }, chosen))).toBe(angle),
);

test('clicks slow down and end before the wheel stops', () => {
  const times = wheelTickTimes();
  const gaps = times.map((time, index) => time - (times[index - 1] ?? 0));
  expect(times).toHaveLength(24);
  expect(gaps).toEqual([...gaps].sort((a, b) => a - b));
  expect(times.at(-1)).toBeLessThan(3800);
});
