import { formatRand } from '../core/money/testing';
import { HOUR_MS } from '../core/time/time';
import { type EventRole, rightsOf } from '../data/events/eventRoles';
import type { Event } from '../data/records';
import { formatDate } from '../eventkit/eventText';
import { mailtoUrl, phoneUrl } from './contactUrls';
import { eventFacts } from './eventFacts';
import { headlinerRevealOf } from './headlinerReveal';
import { realnessScore } from './realness';
import { touchDownExpiry } from './touchDown';
import { notOpenYetReason, tooFarReason, touchDownAvailability } from './touchDownAvailability';
import { truncateAtWord } from './truncateAtWord';

const event = (fields: Partial<Event>) => fields as Event;

test.each([
  [phoneUrl('+27 (0)82 555-1234;phone-context=x'), 'tel:+27825551234'],
  [phoneUrl('082 555 0123 / 083 555 0456'), 'tel:0825550123'],
  [phoneUrl('+27 082 555 0123'), 'tel:+27825550123'],
  [phoneUrl('27 82 555 0123 / 27 83 555 0456'), 'tel:+27825550123'],
  [phoneUrl('027 712 1877'), 'tel:0277121877'],
  [phoneUrl('ask at the door'), null],
  [mailtoUrl(' lebo@yard.co.za '), 'mailto:lebo@yard.co.za'],
  [mailtoUrl('lebo@yard.co.za?bcc=all@x.com'), null],
  [mailtoUrl('a%0Ab&c@yard.co.za'), 'mailto:a%250Ab%26c@yard.co.za'],
])('contact URLs contain only the contact: %p', (address, expected) => expect(address).toBe(expected));

test('eventFacts returns known facts in order', () => {
  const labels = (fields: Partial<Event>) =>
    Object.values(eventFacts(event(fields), { money: formatRand, today: '2026-03-14' })).flatMap((group) =>
      group.map(({ label }) => label),
    );
  expect(formatDate(null, '2026-03-14')).toBe('TBD');
  expect(labels({ event_date: '2020-03-14', end_date: '2020-03-14' })).toEqual(['Sat, 14 Mar 2020', 'FREE']);
  expect(
    labels({
      event_date: '2020-03-14',
      end_date: '2020-03-15',
      event_time: '18:00:00',
      end_time: '02:00',
      address: '77 Juta Street',
      power_backup: 'diesel',
      price: '60',
      age_restriction: 18,
      age_max: 99,
      tags: ['loud', 'no_such_tag', 'constructor'],
    }),
  ).toEqual([
    'Sat, 14 Mar 18:00 – Sun, 15 Mar 2020 02:00',
    '77 Juta Street',
    'R 60',
    '18+',
    'Power',
    '🔊 Very loud',
  ]);
  expect(labels({ age_restriction: 18, age_max: 25 })).toContain('18–25');
  expect(labels({ age_max: 17 })).toContain('Up to 17');
  expect(labels({ price: '{"Presale":"80"}' })).toContain('R 80');
  expect(labels({ is_recurring: true, recurrence_type: 'weekly' })).toContain('Weekly series');
  const onPoster = eventFacts(event({ address: 'See poster', price: '60' }), {
    money: formatRand,
    today: '2026-03-14',
    hidesPrice: true,
  });
  expect(onPoster).toMatchObject({
    when: [{ label: 'TBD' }],
    where: [{ label: 'See poster', find: '' }],
    terms: [],
  });
});

test("hides the organiser's contact details after the event", () => {
  const contact = event({ contact_phone: '082 555 0123', contact_email: 'lebo@yard.co.za' });
  const keys = (hidesContact: boolean) =>
    eventFacts(contact, { money: formatRand, today: '2026-03-14', hidesContact }).extras.map(
      ({ key }) => key,
    );
  expect([keys(false), keys(true)]).toEqual([['phone', 'mail'], []]);
});

test.each([
  ['Six comics, one mic.', 40, null],
  ['Six comics, one mic, no mercy for the front row.', 21, 'Six comics, one mic'],
  ['Six comics.\nDoors at eight.', 40, 'Six comics'],
  ['Sixcomicsonemicnomercy', 8, 'Sixcomic'],
])('truncateAtWord shortens "%s" to %i characters', (text, maxLength, start) =>
  expect(truncateAtWord(text, maxLength)).toBe(start),
);

test.each([
  [undefined, 'none'],
  [{ vibes: 10, going: 5 }, 'hyped'],
  [{ vibes: 10, going: 6, here: 8 }, 'real'],
  [{ vibes: 10, going: 6, here: 7 }, 'building'],
  [{ vibes: 100, going: 100, here: 20 }, 'real'],
  [{ here: 3 }, 'building'],
])('realnessScore(%j)', (counts, tier) => expect(realnessScore(counts).tier).toBe(tier));

test.each([
  ['▓▓▓▓▓▓', 10, 0, { threshold: 25, isRevealed: false, percent: 40, left: 15 }],
  ['▓▓▓▓▓▓', 25, 25, { threshold: 25, isRevealed: false, percent: 100, left: 0 }],
  ['Lady Zamar', 26, 25, { threshold: 25, isRevealed: true, percent: 100, left: 0 }],
])('headlinerRevealOf "%s" with %i people going', (secret_act, going, secret_reveal_threshold, expected) =>
  expect(headlinerRevealOf({ secret_act, going, secret_reveal_threshold })).toEqual(expected),
);

test.each([
  [1.95, null],
  [2.06, 'You need to be at the venue to Touch Down (2.1\u00a0km away)'],
])('checks a position %p km from the venue', (km, refusal) => {
  const venue = { lat: -26.2, lon: 28.04 };
  expect(tooFarReason(venue, { lat: venue.lat + km / 111.195, lon: venue.lon })).toBe(refusal);
  expect(tooFarReason(venue, { lat: venue.lat + km / 111.195, lon: venue.lon, offKm: 2 })).toBeNull();
  expect(tooFarReason(venue, null)).toBeNull();
  expect(tooFarReason({ lat: null, lon: null }, venue)).toBeNull();
});

test.each([
  ['the evening before', null, '2026-03-13T23:59', 'Touch Down opens on the day of the Yolv'],
  ['from midnight on', '20:00', '2026-03-14T00:00', null],
  ['two hours before a midnight start', '00:00', '2026-03-13T22:00', null],
  [
    'earlier than two hours before midnight',
    '00:00',
    '2026-03-13T21:59',
    'Touch Down opens on the day of the Yolv',
  ],
])('availability of Touch Down %s', (_, event_time, now, refusal) =>
  expect(notOpenYetReason({ event_date: '2026-03-14', event_time }, new Date(now))).toBe(refusal),
);

test.each([
  [
    'in the afternoon',
    { event_date: '2026-03-14', event_time: '14:00', end_time: '18:00' },
    '2026-03-14T15:00',
    '2026-03-14T23:59:59',
  ],
  [
    'at a two-day event',
    { event_date: '2026-03-14', end_date: '2026-03-15' },
    '2026-03-14T15:00',
    '2026-03-16T04:00',
  ],
  [
    'at an event until 5:00',
    { event_date: '2026-03-14', event_time: '20:00', end_time: '05:00' },
    '2026-03-14T22:00',
    '2026-03-15T05:00',
  ],
  [
    'after midnight',
    { event_date: '2026-03-14', event_time: '20:00', end_time: '02:00' },
    '2026-03-15T01:00',
    '2026-03-15T04:00',
  ],
])('expiry of a Touch Down %s', (_, times, tapped, until) =>
  expect(touchDownExpiry(event(times), new Date(tapped))).toBe(new Date(until).toISOString()),
);

const yard = { lat: -26.2, lon: 28.04 };
const nearby = { lat: -26.21, lon: 28.04 };
const elsewhere = { lat: -26.3, lon: 28.04 };
test.each<[string, { lat: number; lon: number } | null, string, string | null]>([
  ['at the venue in the morning', yard, '2026-03-14T08:00', 'here'],
  ['a kilometre away in the morning', nearby, '2026-03-14T08:00', null],
  ['a kilometre away when the doors open', nearby, '2026-03-14T18:00', 'here'],
  ['far away in the morning', elsewhere, '2026-03-14T08:00', null],
  ['without a position in the morning', null, '2026-03-14T08:00', null],
  ['without a position after the doors open', null, '2026-03-14T19:00', 'here'],
  ['far away at night', elsewhere, '2026-03-14T22:00', 'perhaps'],
  ['at the venue the evening before', yard, '2026-03-13T22:00', null],
  ['at the venue the morning after', yard, '2026-03-15T08:00', null],
])('offers Touch Down to a user %s', (_, here, now, expected) => {
  const night = event({ ...yard, event_date: '2026-03-14', event_time: '20:00', end_time: '02:00' });
  expect(touchDownAvailability(night, here, new Date(`${now}+02:00`))).toBe(expected);
});

test('a Touch Down at an event without a date expires after three hours', () => {
  const now = new Date('2026-03-14T15:00');
  expect(Date.parse(touchDownExpiry(event({}), now)) - now.getTime()).toBe(3 * HOUR_MS);
});

test.each<[EventRole | 'organiser' | null, string[]]>([
  [
    'organiser',
    [
      'isOrganiser',
      'isCoHost',
      'isModerator',
      'canPost',
      'canModerate',
      'canScan',
      'canManageVIP',
      'hasRole',
    ],
  ],
  ['co_host', ['isCoHost', 'isModerator', 'canPost', 'canModerate', 'canScan', 'canManageVIP', 'hasRole']],
  ['moderator', ['isModerator', 'canModerate', 'canScan', 'hasRole']],
  ['scanner', ['canScan', 'hasRole']],
  ['vip_manager', ['canManageVIP', 'hasRole']],
  [null, []],
])('rights of the role %s', (who, allowed) => {
  const isOrganiser = who === 'organiser';
  const rights = rightsOf({ isOrganiser, role: isOrganiser ? null : who });
  expect(Object.keys(rights).filter((name) => rights[name as keyof typeof rights] === true)).toEqual(allowed);
});
