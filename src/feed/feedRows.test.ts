import type { CardEvent } from '../eventkit/card/props';
import { buildFeedRows, rowIndexOf, type StripPosition } from './feedRows';

const events = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `${index + 1}` }) as CardEvent);

const STRIPS: StripPosition[] = [
  { key: 'A', after: 1 },
  { key: 'B', after: 2 },
  { key: 'ad', after: 4, every: 3 },
  { key: 'C', after: 5 },
];

/** Formats rows as text: cards by number, strips by key, tiles as one group. */
const drawn = (count: number, isGrid = false, strips = STRIPS, isWhole = false) =>
  buildFeedRows(events(count), strips, { isGrid, isComplete: isWhole })
    .map((row) => {
      if (row.kind === 'tiles') return `[${row.events.map(({ id }) => id).join(' ')}]`;
      return row.kind === 'strip' ? row.key.replace('strip:', '') : row.event.id;
    })
    .join(' ');

test.each<[string, string, string]>([
  ['nothing', drawn(0), ''],
  ['adds strips after their cards', drawn(2), '1 A 2 B'],
  ['repeats a strip at its interval', drawn(11), '1 A 2 B 3 4 ad 5 C 6 7 ad:1 8 9 10 ad:2 11'],
  ['shows only cards without strips', drawn(3, false, []), '1 2 3'],
  ['groups a grid without strips into one row', drawn(8, true, []), '[1 2 3 4 5 6 7 8]'],
  ['adds remaining strips after a complete list', drawn(2, false, STRIPS, true), '1 A 2 B C'],
  ['adds remaining strips after a complete grid', drawn(7, true, STRIPS, true), '[1 2 3 4 5 6] A [7] B C'],
  ['adds no strip after too few tiles', drawn(5, true), '[1 2 3 4 5]'],
  [
    'omits list-only strips in a grid',
    drawn(13, true, [{ key: 'A', after: 1, isListOnly: true }, ...STRIPS.slice(1)]),
    '[1 2 3 4 5 6] B [7 8 9 10 11 12] ad [13]',
  ],
  ['adds one strip after every six tiles', drawn(13, true), '[1 2 3 4 5 6] A [7 8 9 10 11 12] B [13]'],
])('%s', (_, rows, expected) => expect(rows).toBe(expected));

test('gives the first card its own row type and finds cards behind strips', () => {
  const rows = buildFeedRows(events(4), STRIPS);
  expect(rows.map(({ kind }) => kind).join(' ')).toBe('first strip card strip card card strip');
  expect(rowIndexOf(rows, '3')).toBe(4);
  expect(rowIndexOf(buildFeedRows(events(4), STRIPS, { isGrid: true }), '3')).toBe(-1);
});

test('keeps the row keys when the list grows', () => {
  const keys = (count: number) => buildFeedRows(events(count), STRIPS).map(({ key }) => key);
  expect(keys(12).slice(0, keys(6).length)).toEqual(keys(6));
});

test('keeps strips behind their cards when an event is inserted', () => {
  const rows = buildFeedRows(events(3), STRIPS, { insertedIds: ['1'] });
  expect(rows.map(({ key }) => key).join(' ')).toBe('1 2 strip:A 3 strip:B');
});
