import type { PresentPerson } from '../../data/events/night/presence';
import type { Event } from '../../data/records';
import { isVideoItem } from './galleryItems';
import { groupByHomeArea, isTimeToGoHome, rideInviteText } from './rideGroups';
import { sortPresentPeople } from './sortPresentPeople';

const person = (name: string, more: Partial<PresentPerson> = {}): PresentPerson => ({
  id: name,
  name,
  avatarUrl: null,
  isGhost: false,
  since: '2026-06-14T20:00:00Z',
  lat: null,
  lon: null,
  city: null,
  interests: [],
  isStarred: false,
  isMatch: false,
  ...more,
});

/** Returns a position this many kilometres north of the viewer. */
const away = (km: number) => ({ lat: km / 111.195, lon: 0 });
const jazz = { interests: ['Jazz', 'food'] };

test.each<[string, PresentPerson[], string]>([
  [
    'lists a clearly nearer person first',
    [person('far', { ...away(3.2), ...jazz }), person('near', away(3))],
    'near far',
  ],
  [
    'prefers shared interests at equal distance',
    [person('a', away(3.02)), person('b', { ...away(3.08), ...jazz })],
    'b a',
  ],
  ['prefers shared interests without a position', [person('a', away(1)), person('b', jazz)], 'b a'],
  ['keeps the order of equal people', [person('a'), person('b'), person('c')], 'a b c'],
])('%s', (_, people, order) => {
  expect(
    sortPresentPeople(people, { lat: 0, lon: 0 }, ['jazz'])
      .map(({ name }) => name)
      .join(' '),
  ).toBe(order);
});

const evening = { event_date: '2026-06-14', event_time: '19:00', end_time: '23:00' };
const night = { event_date: '2026-06-14', event_time: '20:00', end_time: '02:00' };
const open = { event_date: '2026-06-14', event_time: '18:00' };

test.each<[string, Partial<Event>, string, string]>([
  ['an evening', evening, '2026-06-14T22:00', '2026-06-14T23:30'],
  ['a night', night, '2026-06-15T01:00', '2026-06-15T02:30'],
  ['an event without an end time', open, '2026-06-15T03:00', '2026-06-15T04:30'],
])('suggests rides home around the end of %s', (_, event, from, until) => {
  const at = (time: string, minutes: number) => new Date(Date.parse(`${time}+02:00`) + minutes * 60_000);
  const isShown = (now: Date) => isTimeToGoHome(event as Event, now);
  expect([at(from, -1), at(from, 0), at(until, 0), at(until, 1)].map(isShown)).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

test('returns the three largest home areas and names them in the invitation', () => {
  const from = (city: string | null, ...names: string[]) => names.map((name) => person(name, { city }));
  const groups = groupByHomeArea([
    ...from('Durban', 'a', 'b'),
    ...from('Soweto & more', 'c', 'd', 'e'),
    ...from(' ', 'f', 'g', 'h'),
    ...from('Benoni', 'i', 'j', 'k', 'l'),
  ]);
  expect(groups.map(({ area, people }) => [area, people.length])).toEqual([
    ['Benoni', 4],
    ['Soweto & more', 3],
    ['Nearby', 3],
  ]);
  expect(
    rideInviteText('e1', { area: 'Soweto & more', people: [person('kea'), person('x', { name: null })] }),
  ).toMatch(/^🚗 Safe Group Ride from Soweto & more\nMembers: kea, Someone\nJoin up: .*\/\?event=e1$/);
});

test.each([
  ['https://x.example/a.MOV?token=1', 'image', true],
  ['https://x.example/a', 'video', true],
  ['https://x.example/mp4.jpg', 'image', false],
])('%s of type %s is a video: %s', (url, media_type, isVideo) => {
  expect(isVideoItem({ url, media_type })).toBe(isVideo);
});
