/*
 * Checks the map layout, the path stats and the weekend suggestions against fixed dates,
 * coordinates and canvas sizes, so that no result depends on the clock or the screen. Small
 * builders make stops and events that hold only the fields the tested functions read, and casts
 * cover the rest. The suggestion cases pass their slots directly to `suggestPlans`, so they need
 * neither the holiday table nor a request.
 */
import { addDays } from '../../core/time/time';
import type { PlannedStop } from '../../data/people/pathMap';
import type { Event } from '../../data/records';
import { layoutFootprint, pathStatsOf, segmentsIntersect, stopsOfComingWeek } from './footprint';
import { getPlanSlots } from './planSlots';
import { suggestPlans } from './weekendPlans';

const CANVAS = { width: 400, height: 300 };
/**
 * The id doubles as `event_id`, so each stop with its own id counts as a separate event. Without
 * an `event_date` a stop always passes the limit of the coming week.
 */
const stop = (id: string, lat: number, lon: number, city = 'Johannesburg') =>
  ({ id, event_id: id, lat, lon, events: { city } }) as PlannedStop;
/** South-west, north-east, south-east, north-west: the last leg crosses the first. */
const square = (side: number) => [
  stop('a', -26, 28),
  stop('b', -26 + side, 28 + side),
  stop('c', -26, 28 + side, 'Soweto'),
  stop('d', -26 + side, 28, 'Soweto'),
];

test('finds the intersection of segments, but none for parallel ones', () => {
  const at = (x: number, y: number) => ({ x, y });
  // Here d = 4 · (−4) − 4 · 4 = −32 and t = −16 / −32 = 0.5, halfway along the first segment.
  expect(segmentsIntersect(at(0, 0), at(4, 4), at(0, 4), at(4, 0))).toEqual(at(2, 2));
  // Touching ends count as an intersection: t is 0 and u is 1.
  expect(segmentsIntersect(at(0, 0), at(4, 0), at(2, 3), at(0, 0))).toEqual(at(0, 0));
  // Both lie on one line and overlap from x = 2 to 4, but d is 0, so there is no single point to
  // return.
  expect(segmentsIntersect(at(0, 0), at(4, 0), at(2, 0), at(8, 0))).toBeNull();
  // The lines would meet at (2, 0), but t = 2 lies beyond the end of the first segment.
  expect(segmentsIntersect(at(0, 0), at(1, 0), at(2, -1), at(2, 1))).toBeNull();
});

test('fits planned stops into the canvas', () => {
  const { points, legs, crossings } = layoutFootprint(square(1), CANVAS);
  expect(points.map(({ x, y }) => [x, y])).toEqual([
    [28, 272],
    [372, 28],
    [372, 272],
    [28, 28],
  ]);
  // The first and third legs cross in the middle of the drawing area, at x = (28 + 372) / 2 and y
  // = (28 + 272) / 2. The share of 0.5 gives the middle coordinates too.
  expect([legs.length, crossings]).toEqual([3, [{ x: 200, y: 150, lat: -25.5, lon: 28.5 }]]);
  expect(layoutFootprint([stop('a', -26, 28)], CANVAS).points).toMatchObject([{ id: 'a', x: 28, y: 28 }]);
});

// In degrees, d for a side of 0.02 would be 2 · 0.02² = 0.0008, below `MIN_DETERMINANT`. The
// crossing is found because the legs are compared on the canvas.
test.each([1, 0.02, 0.0005])('counts the displayed crossing of stops %d degrees apart', (side) =>
  expect(pathStatsOf(square(side), '2026-12-24')).toEqual({
    totalPaths: 3,
    citiesVisited: 2,
    eventsAttended: 4,
    intersections: 1,
  }),
);

test('limits the map to the next seven days', () => {
  const on = (id: string, event_date: string) =>
    ({ ...stop(id, -26, 28), events: { event_date } }) as PlannedStop;
  // Six days after the 24th is the 30th, so the second stop is the last one inside the limit.
  const [today, last, later] = [on('a', '2026-12-24'), on('b', '2026-12-30'), on('c', '2026-12-31')];
  expect(stopsOfComingWeek([today, last, later], '2026-12-24')).toEqual([today, last]);
  // Only one stop would remain within the week, so the whole list is returned.
  expect(stopsOfComingWeek([today, later], '2026-12-24')).toEqual([today, later]);
});

test('returns weekend days and holidays, without today', () => {
  const slots = getPlanSlots(5, new Date('2026-04-01T10:00:00+02:00'));
  // The 35 days from 2 April to 6 May hold ten weekend days and four holidays that fall on
  // weekdays.
  expect([slots.length, slots.at(-1)]).toEqual([14, { date: '2026-05-03', label: 'Sunday' }]);
  expect(slots.slice(0, 5).map(({ date, label }) => `${date} ${label}`)).toEqual([
    '2026-04-03 Good Friday',
    '2026-04-04 Saturday',
    '2026-04-05 Sunday',
    '2026-04-06 Family Day',
    '2026-04-11 Saturday',
  ]);
  // 00:30 on a Saturday in South Africa: today is excluded. Holidays replace the weekday's name.
  expect(getPlanSlots(1, new Date('2026-03-20T22:30:00Z'))).toEqual([
    { date: '2026-03-22', label: 'Sunday' },
    { date: '2026-03-28', label: 'Saturday' },
  ]);
  expect(getPlanSlots(1, new Date('2026-03-18T10:00:00Z'))[0].label).toBe('Human Rights Day');
});

describe('suggestWeekendPlans', () => {
  const SATURDAY = '2026-05-09';
  const weekend = [
    { date: SATURDAY, label: 'Saturday' },
    { date: addDays(SATURDAY, 1), label: 'Sunday' },
  ];
  const here = { lat: -26, lon: 28 };
  // `day` counts from Saturday, and the event lies due north of `here`, so only its latitude
  // depends on `km`.
  const event = (id: string, day: number, km: number, vibe_count: number) =>
    ({ id, event_date: addDays(SATURDAY, day), vibe_count, lat: -26 + km / 111.195, lon: 28 }) as Event;
  const both = { days: weekend.map(({ date }) => date) };
  const first = { days: [SATURDAY] };
  // Each plan becomes the id of its event, "around: …" for an alternative on another day, or null
  // for neither. A skipped day leaves no entry, so a result can be shorter than the weekend.
  const suggested = (events: Event[], position: typeof here | null = here) =>
    suggestPlans(weekend, events, position, 40, 5).map(
      ({ event, nearby }) => event?.id ?? (nearby ? `around: ${nearby.id}` : null),
    );

  test.each<[string, Event[], (string | null)[]]>([
    [
      'the more popular of similarly near events',
      [event('near', 0, 10, 5), event('liked', 0, 12.5, 30)],
      ['liked', 'around: near'],
    ],
    [
      'the nearer event if distances differ',
      [event('near', 0, 10, 5), event('liked', 0, 14, 30)],
      ['near', 'around: liked'],
    ],
    ['a distant event only as an alternative', [event('far', 0, 60, 9)], [null, 'around: far']],
    // Sunday's best event was already suggested for Saturday.
    ['no event twice', [event('sunday', 1, 5, 9)], ['around: sunday']],
    ['no event if there are none', [], [null, null]],
    // Thursday's event may be over.
    [
      'no earlier event for the second day',
      [{ ...event('fest', -2, 5, 1), ...first }, event('best', 0, 5, 9)],
      ['best', null],
    ],
    ['a two-day festival once', [{ ...event('fest', -1, 5, 9), ...both }], ['fest']],
    [
      'another event for the second festival day',
      [{ ...event('fest', 0, 5, 9), ...both }, event('sunday', 1, 5, 1)],
      ['fest', 'sunday'],
    ],
  ])('suggests %s', (_, events, expected) => expect(suggested(events)).toEqual(expected));

  // Without a position the distance is null, so neither the radius of 40 km nor closeness applies
  // and 30 vibes beat 5.
  test('prefers the event with the most vibes when the location is unknown', () =>
    expect(suggested([event('near', 0, 1, 5), event('liked', 0, 900, 30)], null)[0]).toBe('liked'));
});
