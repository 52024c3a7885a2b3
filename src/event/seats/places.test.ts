import { formatRand } from '../../core/money/testing';
import type { RsvpTier } from '../../data/records';
import { eventPriceText, tierIcon, tierPriceText, tierSpotsLeft } from '../../eventkit/tiers';
import { availableWaitlists, bookableSpots, waitingCountText } from './availableWaitlists';

const tier = (price: number): RsvpTier => ({ id: `${price}`, name: 'Tier', price });

test.each([
  [{ id: 'VIP', name: 'Deck' }, 'star'],
  [{ id: 'x1', name: 'BackStage' }, 'mic'],
  [{ id: 'x1', name: 'constructor' }, 'tag'],
])('tierIcon(%j) returns %s', (tier, icon) => expect(tierIcon(tier)).toBe(icon));

test.each([
  [{ capacity: 10 }, 4, 6],
  [{ capacity: '10' }, 12, 0],
  [{ capacity: 0 }, 900, null],
  [{ capacity: 10, sold_out: true }, 4, 0],
  [{ capacity: null }, 1, null],
])('tier %j with %i spots taken has %p left', (tier, takenCount, left) =>
  expect(tierSpotsLeft(tier, takenCount)).toBe(left),
);

test('a tier without a price is free', () =>
  expect(
    [{ price: 0 }, {}, { price: '' }, { price: '450' }].map((tier) => tierPriceText(tier, formatRand)),
  ).toEqual(['Free', 'Free', 'Free', formatRand(450)]));

test.each<[string, Parameters<typeof eventPriceText>[0], string]>([
  ['its tiers have prices', { price: 'FREE', rsvp_tiers: [tier(900), tier(50)] }, `From ${formatRand(50)}`],
  [
    'its cheapest tier is sold out',
    { price: 'FREE', rsvp_tiers: [tier(900), { ...tier(50), sold_out: true }] },
    formatRand(900),
  ],
  [
    'its cheapest tier is full',
    { price: 'FREE', rsvp_tiers: [tier(900), tier(50)], full_tiers: ['50'] },
    formatRand(900),
  ],
  ['one tier is free', { price: null, rsvp_tiers: [tier(900), tier(0)] }, 'FREE'],
  ['it has its own price', { price: '120', rsvp_tiers: [tier(900)] }, formatRand(120)],
  [
    'the presale is sold out',
    {
      price: '{"general":"150","Presale":"80"}',
      rsvp_tiers: [{ id: 'p', name: 'presale', price: 80, sold_out: true }],
    },
    formatRand(150),
  ],
  [
    'all tiers are sold out',
    { price: '{"Presale":"80"}', rsvp_tiers: [{ id: 'p', name: 'Presale', price: 80, sold_out: true }] },
    formatRand(80),
  ],
])('eventPriceText when %s', (_, event, label) => expect(eventPriceText(event, formatRand)).toBe(label));

const tiers: RsvpTier[] = [
  { id: 'general', name: 'General' },
  { id: 'table', name: 'Table' },
  { id: 'vip', name: 'VIP' },
];
const isFull = ({ id }: RsvpTier) => id !== 'general';
test.each([
  ['no booking', {}, ['table', 'vip']],
  ['a booked table', { isGoing: true, ownTier: 'table' }, ['vip']],
  ['spots reserved for other members', { isKept: true }, ['', 'table', 'vip']],
  ['a full event', { isSoldOut: true }, ['']],
  ['a full event and a tier waitlist entry', { isSoldOut: true, ownWaitlistKey: 'vip' }, ['', 'vip']],
  ['a full event and a booked spot', { isSoldOut: true, isGoing: true }, []],
  [
    'a full event, spot and waitlist entry',
    { isSoldOut: true, isGoing: true, ownWaitlistKey: 'vip' },
    ['vip'],
  ],
])('available waitlists with %s', (_, overrides, expectedKeys) => {
  const input = {
    tiers,
    isSoldOut: false,
    isGoing: false,
    ownTier: null,
    ownWaitlistKey: null,
    isFull,
    ...overrides,
  };
  expect(availableWaitlists(input).map(({ key }) => key)).toEqual(expectedKeys);
});

test.each<
  [string, number | null | undefined, { spotsLeft?: number | null; isSoldOut?: boolean }, boolean, unknown]
>([
  ['an event without a limit', 40, {}, false, 40],
  ['an event with two spots left', 40, { spotsLeft: 2 }, false, 2],
  ['an unlimited tier', null, { spotsLeft: 2 }, false, null],
  ['a full tier of an available event', 0, { spotsLeft: 2 }, false, 0],
  ['a full event', 40, { spotsLeft: 0, isSoldOut: true }, false, 0],
  ['a full event, for a guest with RSVP', 40, { spotsLeft: 0, isSoldOut: true }, true, null],
  ['a full tier, for a guest with RSVP', 0, { spotsLeft: 0, isSoldOut: true }, true, 0],
])('bookable spots in %s', (_, left, status, isGoing, expected) =>
  expect(bookableSpots(left, { hasLimit: true, isSoldOut: false, spotsLeft: null, ...status }, isGoing)).toBe(
    expected,
  ),
);

test('uses singular and plural for waiting people', () =>
  expect([0, 1, 2].map(waitingCountText)).toEqual([
    '0 people waiting',
    '1 person waiting',
    '2 people waiting',
  ]));
