import { formatRand } from '../../core/money/testing';
import { capacityStatusOf } from '../../data/events/door/capacityManager';
import { type SavedTicket, sortByNextEvent } from '../../data/events/door/offlineTickets';
import { parseTicketCode, ticketReference } from '../../data/events/door/ticketCode';
import type { Event, RsvpTier } from '../../data/records';
import { spotsLabel } from '../rsvp/rsvpTexts';
import { ticketDateRows, ticketHolderName, ticketShareContent, unpaidText } from './ticketText';

const rsvp = { id: '7c1e5d90-aaaa', event_id: 'e1', user_id: 'u1' };

test.each([
  ['rararudezuz://e1/u1/r1', ['e1', 'u1', 'r1']],
  ['rararudezuz://e1/u1/r1/signature', ['e1', 'u1', 'r1']],
  ['rararudezuz://e1/u1', null],
  ['https://e1/u1/r1', null],
])('parses the ticket code "%s"', (text, ids) => {
  const read = parseTicketCode(text);
  expect(read && [read.eventId, read.userId, read.rsvpId]).toEqual(ids);
});

test.each([
  [{ user: { user_metadata: { username: 'signed.up' } }, profile: { username: 'renamed' } }, 'renamed'],
  [{ user: { email: 'thandi@example.com', user_metadata: { username: 'thandi.m' } } }, 'thandi.m'],
  [{ user: { email: 'thandi@example.com', user_metadata: {} }, profile: null }, 'thandi'],
  [{ user: null }, 'Raroz'],
])('ticketHolderName(%j)', (auth, name) => expect(ticketHolderName(auth)).toBe(name));

test.each([
  [
    { title: 'Piano on the Roof', event_date: '2026-03-14', event_time: '20:00' },
    'My ticket to Piano on the Roof',
    'Date: Saturday, 14 March 2026 20:00',
  ],
  [
    { title: 'Picnic', event_date: '2026-03-14', event_time: null },
    'My ticket to Picnic',
    'Date: Saturday, 14 March 2026 ',
  ],
  [null, 'My ticket to the Yolv', 'Date:  '],
])('ticketShareContent of %j', (event, title, date) => {
  const shared = ticketShareContent(rsvp, event);
  expect(shared.title).toBe(title);
  expect(shared.message.split('\n')).toEqual([
    `${title}!`,
    date,
    ticketReference(rsvp.id),
    '',
    expect.stringMatching(/\/event\/e1$/),
  ]);
});

test.each([
  [null, null, ['Saturday, 14 March 2020', '16:00']],
  ['2020-03-16', '23:00', ['Sat, 14 Mar 16:00 – Mon, 16 Mar 2020 23:00']],
])('shows the dates on a ticket that ends on %s at %s', (end_date, end_time, texts) => {
  const event = { event_date: '2020-03-14', event_time: '16:00', end_date, end_time } as Event;
  expect(ticketDateRows(event, '2026-03-14').map(({ text }) => text)).toEqual(texts);
});

test.each<
  [string, [ticket: Parameters<typeof unpaidText>[0], tier: Parameters<typeof unpaidText>[1]], string]
>([
  ['a price', [{ price: '{"general":"150"}', rsvp_tiers: null }, undefined], 'R 150 still to pay'],
  ['a tier', [{ price: '150', rsvp_tiers: null }, { price: 900 } as RsvpTier], 'R 900 still to pay'],
  [
    'several prices',
    [{ price: '{"general":"150","vip":"400"}', rsvp_tiers: null }, undefined],
    'From R 150 still to pay',
  ],
  ['a price on the poster', [{ price: 'See poster', rsvp_tiers: null }, undefined], 'Price on the poster'],
  [
    'tiers with the cheapest one full',
    [
      {
        price: null,
        rsvp_tiers: [
          { id: 'a', name: 'General', price: 100 },
          { id: 'b', name: 'VIP', price: 250 },
        ],
        full_tiers: ['a'],
      } as unknown as Event,
      undefined,
    ],
    'From R 100 still to pay',
  ],
  ['a free tier', [{ price: '150', rsvp_tiers: null }, { price: 0 } as RsvpTier], ''],
  ['free entry', [{ price: 'FREE', rsvp_tiers: null }, undefined], ''],
])('unpaidText: %s', (_, args, text) => expect(unpaidText(...args, formatRand)).toBe(text));

test('the ticket reference is short enough to be read out', () =>
  expect(ticketReference(rsvp.id)).toBe('Ref: 7C1E5D90'));

test.each([
  ['several spots left', { capacity: 100, going: 97 }, '3 spots left'],
  ['one spot left', { capacity: 100, going: 99 }, '1 spot left'],
  ['none', { capacity: 50, going: 50 }, 'Event is full'],
  ['more guests than spots', { capacity: 50, going: 53 }, 'Event is full'],
  ['a separate attendee limit', { capacity: 50, max_attendees: 80, going: 53 }, '27 spots left'],
  ['marked as sold out', { is_sold_out: true }, 'Event is full'],
  ['no limit', { capacity: 0, going: 900 }, null],
])('spotsLabel: %s', (_, event, label) => {
  const status = capacityStatusOf({
    max_attendees: null,
    capacity: null,
    is_sold_out: false,
    going: 0,
    ...event,
  });
  expect(spotsLabel(status)).toBe(label);
});

test.each([
  ['2026-12-31T17:00+02:00', ['Braai', 'Party', 'Brunch']],
  ['2026-12-31T20:30+02:00', ['Party', 'Braai', 'Brunch']],
  // The party continues after its planned end.
  ['2027-01-01T02:30+02:00', ['Party', 'Brunch', 'Braai']],
])('at %s, the ticket of the current event comes first', (now, titles) => {
  const ticketFor = (title: string, event_date: string, event_time: string, end_time: string) =>
    ({ rsvp, event: { title, event_date, event_time, end_time } }) as SavedTicket;
  const tickets = [
    ticketFor('Brunch', '2027-01-02', '10:00', '12:00'),
    ticketFor('Party', '2026-12-31', '21:00', '02:00'),
    ticketFor('Braai', '2026-12-31', '13:00', '18:00'),
  ];
  expect(sortByNextEvent(tickets, Date.parse(now)).map(({ event }) => event.title)).toEqual(titles);
});

test('sorts month-long and cancelled events after the current one', () => {
  const evening = { event_date: '2026-12-31', event_time: '20:00', end_time: '02:00' };
  const events = [
    { title: 'Market', event_date: '2026-12-05', end_date: '2026-12-31', event_time: '10:00' },
    { ...evening, title: 'Off', status: 'cancelled' },
    { ...evening, title: 'Party', event_time: '21:00' },
  ];
  const tickets = events.map((event) => ({ rsvp, event }) as SavedTicket);
  const [first] = sortByNextEvent(tickets, Date.parse('2026-12-31T20:30+02:00'));
  expect(first.event.title).toBe('Party');
});
