import type { ScoutFilter } from '../../data/events/feeds/scoutManager';
import type { Event } from '../../data/records';
import { CITY_WIDE_KM, eventCountCaption, isCustomRadius, parseRadius } from './scoutOptions';
import { matchesScoutFilter } from './useScoutList';

test.each([
  ['999', 500],
  ['7', 7],
  ['2,6', 3],
  ['0', null],
  ['', null],
  ['far', null],
])('parses "%s" as a radius', (typed, km) => expect(parseRadius(typed)).toBe(km));

test('recognizes custom radii and shows the number of events', () => {
  expect([7, 25, CITY_WIDE_KM].map(isCustomRadius)).toEqual([true, false, false]);
  expect(eventCountCaption(1, CITY_WIDE_KM, 'nearby').join(' ')).toBe('1 event nearby');
  expect(eventCountCaption(38, 5, 'nearby').join(' ')).toBe('38 events within 5\u00a0km');
});

const home = { lat: -26.2, lon: 28.05 };
const all: ScoutFilter = { category: 'all', from: home, radiusKm: null, crewOnly: false };
const braai = {
  id: 'a',
  category: 'braai',
  event_date: '2999-01-01',
  lat: -26.25,
  lon: 28.05,
  status: 'published',
} as Event;

test.each<[string, Partial<Event>, Partial<ScoutFilter>, boolean]>([
  ['no filter', {}, {}, true],
  ['the same category', {}, { category: 'food' }, true],
  ['another category', {}, { category: 'music' }, false],
  ['within the radius', {}, { radiusKm: 6 }, true],
  ['beyond the radius', {}, { radiusKm: 5 }, false],
  ['a radius without a position', {}, { radiusKm: 5, from: null }, true],
  ['an event without coordinates', { lat: null }, {}, false],
  ['over', { event_date: '2001-01-01' }, {}, false],
  ['a cancelled event', { status: 'cancelled' }, {}, false],
  ['crew events only', {}, { crewOnly: true }, false],
])('matches a new event with the filter: %s', (_, event, filter, fits) =>
  expect(matchesScoutFilter({ ...braai, ...event }, { ...all, ...filter })).toBe(fits),
);
