import { formatTimeOfDay, HOUR_MS, localDay } from '../../core/time/time';
import {
  buildNightPlan,
  overlaps,
  type PlannerEvent,
  resolveClashes,
  scoreNextStop,
  suggestNextStops,
} from './nightPlanner';

const AT = (time: string) => Date.parse(`2026-03-07T${time}+02:00`);
/** Times before noon belong to the next day: "23:30" to "02:00" is one night. */
function event(
  id: string,
  start: string,
  end: string | null = null,
  more: Partial<PlannerEvent> = {},
): PlannerEvent {
  const at = AT(start) + (start < '12' ? 24 * HOUR_MS : 0);
  return { id, title: id, event_date: localDay(at), event_time: formatTimeOfDay(at), end_time: end, ...more };
}
const HERE = { userLat: -26, userLon: 28 };
/** Returns a position this many kilometres to the north. */
const away = (km: number) => ({ lat: -26 + km / 111.19493, lon: 28 });
const NOW = { ...HERE, now: AT('22:00') };
const current = event('now', '20:00', '23:00');

test.each<[string, PlannerEvent, number | null, string[]]>([
  [
    'a nearby after-party',
    event('The Afterparty', '23:30', null, { vibe_count: 50, ...away(5) }),
    0.81,
    ['starts right after this one', 'close by', 'buzzing right now', 'after-party vibe'],
  ],
  [
    'a popular event farther away',
    event('Big', '00:30', null, { vibe_count: 120, ...away(15) }),
    0.55,
    ['buzzing right now'],
  ],
  ['an event with RSVPs but no vibes', event('Quiet', '03:00', null, { vibe_count: 0, going: 30 }), 0.05, []],
  ['an event starting 40 minutes before the end', event('Early', '22:20'), 0.38, []],
  ['an event starting 46 minutes before the end', event('Earlier', '22:14'), null, []],
  ['an event that starts too late', event('Late', '03:30'), null, []],
  ['the same event', current, null, []],
  ['an event without a date', { id: 'none', title: 'Some day' }, null, []],
])('scores the next stop: %s', (_, candidate, score, reasons) => {
  const found = scoreNextStop(current, candidate, NOW);
  expect([found?.score ?? null, found?.reasons ?? []]).toEqual([score, reasons]);
});

test('does not say "starts" for a running event', () => {
  const begun = event('Next door', '23:15', '03:00');
  const reasons = (at: string) => scoreNextStop(current, begun, { ...NOW, now: AT(at) })?.reasons;
  expect([reasons('23:10'), reasons('23:20')]).toEqual([['starts right after this one'], []]);
});

test('suggests the best three events that are not over', () => {
  const stops = ['23:00', '00:00', '01:00', '02:00'].map((start) => event(start, start, null));
  expect(suggestNextStops(current, stops.toReversed(), NOW).map(({ event: { id } }) => id)).toEqual([
    '23:00',
    '00:00',
    '01:00',
  ]);
  const later = { ...NOW, now: AT('23:00') + 5 * HOUR_MS };
  expect(suggestNextStops(current, stops, later).map(({ event: { id } }) => id)).toEqual([
    '00:00',
    '01:00',
    '02:00',
  ]);
});

const A = (more = {}) => event('A', '20:00', '23:00', more);
test.each<[string, PlannerEvent[], string, string]>([
  ['a single event', [A()], 'free', 'No clashes — your night is wide open.'],
  [
    'consecutive events',
    [event('B', '23:00', '02:00'), A()],
    'both',
    'Both fit — hit the first, then roll to the second.',
  ],
  [
    'a 30-minute overlap',
    [A(), event('B', '22:30', '02:00')],
    'both',
    'Tight but doable — duck out of the first an hour in and catch the second.',
  ],
  [
    'a more popular event',
    [A({ vibe_count: 80, ...away(5) }), event('B', '21:30', '23:30', { vibe_count: 40, ...away(20) })],
    'pick',
    'Go with "A" — more people going and closer to you.',
  ],
  ['equals', [event('B', '21:30', '23:30'), A()], 'pick', 'Both clash; "A" is the stronger call tonight.'],
])('resolves clashes: %s', (_, events, type, reason) => {
  expect(resolveClashes(events, { ...HERE, now: AT('19:00') })).toMatchObject({ type, reason });
});

test('plans as many events as possible without overlaps', () => {
  const events = [event('1', '20:00', '22:00'), event('2', '21:00', '23:00'), event('3', '22:00', '01:00')];
  expect(buildNightPlan(events, { now: AT('19:00') }).map(({ id }) => id)).toEqual(['1', '3']);
  expect([overlaps(events[0], events[1]), overlaps(events[0], events[2])]).toEqual([true, false]);
});
