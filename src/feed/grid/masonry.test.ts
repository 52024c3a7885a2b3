/*
 * Checks that a tile's ratio depends only on id and poster mode: 96354 % 4 is 2, giving 1.15, and
 * 97 % 3 is 1, giving 1.4.
 */
import { aspectFor, hashId, packMasonry } from './masonry';

test.each<[unknown, number]>([
  ['', 0],
  [null, 0],
  ['a', 97],
  ['abc', 96354],
  // The hash is the smallest 32-bit integer, whose absolute value doesn't fit in 32 bits.
  ['polygenelubricants', 2 ** 31],
])('hashId(%j)', (value, expected) => expect(hashId(value)).toBe(expected));

test('keeps the aspect ratio and adds each event to the shortest column', () => {
  expect(aspectFor({ id: 'abc' })).toBe(1.15);
  expect(aspectFor({ id: 'a', poster_mode: true })).toBe(1.4);
  const events = [{ id: 'a' }, null, { id: 'b' }, { id: '' }, { id: 'c' }];
  const packed = (columns?: number) =>
    packMasonry(events, { columns }).map((items) => items.map(({ event }) => event.id).join(''));
  // After a (0.95 + 0.35) and b (1.15 + 0.35) the columns are 1.3 and 1.5 high, so c joins a.
  expect(packed()).toEqual(['ac', 'b']);
  expect(packed(0)).toEqual(['abc']);
});
