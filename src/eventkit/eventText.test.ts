import { formatRand } from '../core/money/testing';
import type { Event } from '../data/records';
import { endTimeText, shortPriceText, ticketOptions, venueAndCityOf, vibeCountOf } from './eventText';

test.each([
  [null, 'FREE'],
  ['0', 'FREE'],
  ['0.00', 'FREE'],
  ['150', 'R 150'],
  ['free', 'free'],
  ['{oops', 'TICKETS'],
  [{ general: 0, vip: '0' }, 'FREE'],
  ['{"general": 100, "vip": 300}', 'R 100+'],
  [{ general: '100', vip: '' }, 'R 100'],
  [{ vip: 300 }, 'TICKETS'],
])('formatPrice(%j)', (price, label) => expect(shortPriceText(price, formatRand)).toBe(label));

test('ticketOptions lists standard types before custom ones', () => {
  const { options, other: otherText } = ticketOptions(
    { 'Early bird': 80, vip: 300, general: 0, other: 'Tables on request' },
    formatRand,
  );
  expect(options.map(({ label, amount }) => `${label} ${amount}`)).toEqual([
    '👑 VIP R 300',
    'Early bird R 80',
  ]);
  expect(otherText).toBe('Tables on request');
  expect(ticketOptions({ other: 'Ask us' }, formatRand)).toEqual({ options: [], other: 'Ask us' });
  expect(ticketOptions('150', formatRand).options).toEqual([]);
});

test.each([
  [{ venue_name: 'The Yard', address: '1 Long Street', city: 'Durban' }, 'The Yard, Durban'],
  [{ address: '1 Long Street, Durban', city: 'durban' }, '1 Long Street, Durban'],
  [{ city: 'Durban' }, 'Durban'],
  [{}, ''],
])('venueAndCityOf(%j)', (event, expected) => expect(venueAndCityOf(event)).toBe(expected));

const NIGHT = { event_date: '2026-03-14', event_time: '22:00', end_date: null, end_time: null };

test.each([
  ['past midnight', { end_time: '02:00' }, 'Until 02:00'],
  ['without a known end', {}, 'On now'],
  ['until the next evening', { end_date: '2026-03-15', end_time: '18:00' }, 'Until Sun 18:00'],
  ['for a week', { end_date: '2026-03-22', end_time: '17:00' }, 'Until 22 Mar'],
  ['for two days without an end time', { end_date: '2026-03-15' }, 'Until 15 Mar'],
])('endTimeText of an event that runs %s', (_, times, text) =>
  expect(endTimeText({ ...NIGHT, ...times }, new Date('2026-03-14T23:00+02:00'))).toBe(text),
);

test("vibeCountOf doesn't include RSVPs", () =>
  expect([0, 3].map((vibe_count) => vibeCountOf({ vibe_count, going: 40 } as Event))).toEqual([0, 3]));
