import { money } from '../../core/money/currency';
import type { RsvpTier } from '../../data/records';
import { tierIcon, tierPlaces, tierPrice } from '../../eventkit/tiers';
import { openLines, waitingText } from './lines';

test.each([
  [{ id: 'VIP', name: 'Deck' }, 'star'],
  [{ id: 'x1', name: 'BackStage' }, 'mic'],
  [{ id: 'x1', name: 'constructor' }, 'tag'],
])('the sign of %j: %s', (tier, icon) => expect(tierIcon(tier)).toBe(icon));

test.each([
  [{ capacity: 10 }, 4, 6],
  [{ capacity: '10' }, 12, 0],
  [{ capacity: 0 }, 900, null],
  [{ capacity: null }, 1, null],
])('%j with %i taken leaves %p', (tier, taken, left) => expect(tierPlaces(tier, taken)).toBe(left));

test('a tier without a price is free', () =>
  expect([{ price: 0 }, {}, { price: '' }, { price: '450' }].map(tierPrice)).toEqual([
    'Free',
    'Free',
    'Free',
    money(450),
  ]));

const tiers: RsvpTier[] = [
  { id: 'general', name: 'General' },
  { id: 'table', name: 'Table' },
  { id: 'vip', name: 'VIP' },
];
const isFull = ({ id }: RsvpTier) => id !== 'general';
test.each([
  ['nothing held', {}, ['table', 'vip']],
  ['a table held', { isGoing: true, ownTier: 'table' }, ['vip']],
  ['all full', { isSoldOut: true }, ['']],
  ['all full, and a place held', { isSoldOut: true, isGoing: true }, []],
])('lines with %s', (_, standing, lines) => {
  const given = { tiers, isSoldOut: false, isGoing: false, ownTier: null, isFull, ...standing };
  expect(openLines(given).map(({ key }) => key)).toEqual(lines);
});

test('one person waits, others are people', () =>
  expect([0, 1, 2].map(waitingText)).toEqual(['0 people waiting', '1 person waiting', '2 people waiting']));
