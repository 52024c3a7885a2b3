/*
 * Runs the text against a fixed evening; events default to that day, an age limit of 18 and the
 * viewer's own coordinates, so a case states only what differs.
 */
import type { Event } from '../data/records';
import { hiddenSoonText } from './hiddenSoon';

const NOW = new Date('2026-03-14T18:00+02:00');
const JOBURG = { lat: -26.2, lon: 28 };
const event = (fields: object) => ({ event_date: '2026-03-14', min_age: 18, ...JOBURG, ...fields }) as Event;

// The week ends before 2026-03-21, seven days after NOW, so an event on that day is left out.
test.each([
  [
    'tonight',
    [event({}), event({}), event({ event_date: '2026-03-16' })],
    JOBURG,
    '2 events near you tonight are 18+',
  ],
  ['this week', [event({ event_date: '2026-03-16' })], JOBURG, '1 event near you this week is 18+'],
  ['another limit', [event({}), event({ min_age: 21 })], null, '2 events tonight have an age limit'],
  ['far away', [event({ lat: -29.8, lon: 31 })], JOBURG, null],
  ['next week', [event({ event_date: '2026-03-21' })], JOBURG, null],
])('names nearby events hidden for age: %s', (_, hidden, near, text) =>
  expect(hiddenSoonText(hidden, near, NOW)).toBe(text),
);
