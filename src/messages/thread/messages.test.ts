/*
 * Tests the pure parts of a conversation: building rows, splitting links out of text and placing
 * the message menu. `createMessageRows` returns a function that remembers its earlier rows, so
 * tests of row reuse call one instance repeatedly and compare rows by identity. The other tests
 * create a new instance for each list or use plain tables of input and expected result.
 */
import { menuPositionOf } from './list/menuPosition';
import { fmtDate } from './list/messageDates';
import { createMessageRows, type MessageRow, type Row } from './list/messageRows';
import { splitLinks } from './message/splitLinks';
import type { Thread, ThreadMessage } from './thread';

/**
 * Month 2 is March, as months count from 0. The time is local, so an hour such as 23 stays on its
 * day in the local zone.
 */
const at = (day: number, hour = 12) => new Date(2026, 2, day, hour).toISOString();
const message = (id: string, fields: Partial<ThreadMessage> = {}) =>
  ({ id, created_at: at(7), parent_id: null, ...fields }) as ThreadMessage;
/** Creates the rows of a direct conversation, or with the given options. */
const rowsFrom = (
  rowsOf: ReturnType<typeof createMessageRows>,
  messages: ThreadMessage[],
  more?: Partial<Thread>,
) => rowsOf({ messages, writers: {}, hasOlder: false, ...more });
/**
 * Turns day rows into their date text, seen from 17 March at 23:00, and other rows into their
 * keys. The fixed "now" keeps "Today" and "Yesterday" stable.
 */
const shown = (rows: Row[]) =>
  rows.map((row) => (row.kind === 'day' ? fmtDate(row.at, new Date(2026, 2, 17, 23)) : row.key));

test('shows one date per day, and another for unsent messages', () => {
  // `b` and `c` are one hour apart but on different days. The unsent message dates from the 16th
  // yet stays behind those of the 17th, so "Yesterday" appears twice.
  const rows = rowsFrom(
    createMessageRows(),
    [
      message('a', { created_at: at(14) }),
      message('b', { created_at: at(16, 23) }),
      message('c', { created_at: at(17, 0) }),
      message('d', { created_at: at(17, 23) }),
      message('unsent', { created_at: at(16), sending: 'failed' }),
    ],
    { typing: 'naledi' },
  );
  expect(shown(rows)).toEqual([
    ...['14 Mar', 'a', 'Yesterday', 'b', 'Today', 'c', 'd'],
    ...['Yesterday', 'unsent', 'typing'],
  ]);
  // Both "Yesterday" rows need keys of their own.
  expect(new Set(rows.map(({ key }) => key)).size).toBe(rows.length);
});

test('quotes up to three replied-to messages without cycles', () => {
  // Each message replies to the one before it; `a` has no predecessor and gets null.
  const chain = ['a', 'b', 'c', 'd', 'e'].map((id, n, ids) => message(id, { parent_id: ids[n - 1] ?? null }));
  const quotes = (messages: ThreadMessage[], id: string) =>
    rowsFrom(createMessageRows(), messages).flatMap((row) =>
      row.kind === 'message' && row.key === id ? row.quoted.map((quoted) => quoted.id) : [],
    );
  // Going up from `e` finds d, c and b, then stops at three; the quotes are listed oldest first.
  expect(quotes(chain, 'e')).toEqual(['b', 'c', 'd']);
  // Without `a` in the list, the chain ends at `b`, and `b` itself quotes nothing.
  expect(quotes(chain.slice(1), 'c')).toEqual(['b']);
  expect(quotes(chain.slice(1), 'b')).toEqual([]);
  // Here x and y reply to each other, so the walk must stop before it quotes x under itself.
  expect(quotes([message('x', { parent_id: 'y' }), message('y', { parent_id: 'x' })], 'x')).toEqual(['y']);
});

test('keeps the rows of unchanged messages and updates replies', () => {
  const rowsOf = createMessageRows();
  const [a, b] = [message('a'), message('b', { parent_id: 'a' })];
  const before = rowsFrom(rowsOf, [a, b]);
  const after = rowsFrom(rowsOf, [a, b, message('c')], { typing: 'naledi' });
  // Rows are the same objects at the same index; the new message and the typing row only come
  // after them.
  expect(before.every((row, n) => row === after[n])).toBe(true);
  const changed = rowsFrom(rowsOf, [{ ...a, reaction: '🔥' }, b]);
  // Index 2 is the row of `b`, after the day and `a`. The object `b` is unchanged, but it quotes
  // `a`, which now has a reaction.
  expect(changed[2]).not.toBe(before[2]);
});

test('groups room messages by writer and re-renders only affected rows', () => {
  const rowsOf = createMessageRows();
  const from = (id: string, sender_id: string) => message(id, { sender_id });
  const all = [from('a', 'n'), from('b', 'n'), from('c', 'k'), from('d', 'n')];
  const roomOptions = { isRoom: true, hasOlder: true };
  const before = rowsFrom(rowsOf, all, roomOptions) as MessageRow[];
  // Only `a` and `b` form a group: `d` has the same writer, but `c` stands between them.
  expect(before.map(({ isFirst, isLast }) => [isFirst, isLast])).toEqual([
    [true, false],
    [false, true],
    [true, true],
    [true, true],
  ]);
  // Keeps the rows that are not the same objects as in `before`, which are those that would render
  // again.
  const changedRows = (messages: ThreadMessage[], more = {}) =>
    rowsFrom(rowsOf, messages, { ...roomOptions, ...more }).filter(
      (row) => !before.includes(row as MessageRow),
    );
  // `e` has another writer than `d`, so `d` remains the last of its group and keeps its row.
  expect(changedRows([...all, from('e', 'k')]).map(({ key }) => key)).toEqual(['e']);
  expect(changedRows(all, { writers: { k: { name: 'kagiso' } } }).map(({ key }) => key)).toEqual(['c']);
});

// In the second case the URL has two closing brackets and one opening one, so just the outer
// bracket is cut. The fourth has other schemes, and prefixes with nothing after them.
test.each([
  ['Look: https://a.example/x?y=1#z, now!', 'https://a.example/x?y=1#z'],
  ['(see www.a.example/b_(c)).', 'https://www.a.example/b_(c)'],
  ['HTTPS://A.example', 'HTTPS://A.example'],
  ['javascript:alert(1) data:text/html,x http:// www.', undefined],
  ['a.example without a scheme stays text', undefined],
])('finds the link in "%s"', (text, link) => {
  const parts = splitLinks(text);
  expect(parts.find((part) => part.link)?.link).toBe(link);
  expect(parts.map((part) => part.text).join('')).toBe(text);
});

// The menu is 220 by 160 in a window of 390 by 800, with a gap of 6. Below: 200 + 50 + 6 = 256.
// Sent messages align right edges: 224 + 150 - 220 = 154. At y 700 the menu would end at 916, so
// it goes above: 700 - 6 - 160 = 534. With no room on either side, top is 12.
test.each([
  ['under a received message', { x: 16, y: 200, width: 150, height: 50 }, false, { top: 256, left: 16 }],
  [
    'at the right edge of a sent message',
    { x: 224, y: 200, width: 150, height: 50 },
    true,
    { top: 256, left: 154 },
  ],
  ['above the last message', { x: 16, y: 700, width: 150, height: 50 }, false, { top: 534, left: 16 }],
  [
    'over a message taller than the window',
    { x: 16, y: -50, width: 150, height: 900 },
    false,
    { top: 12, left: 16 },
  ],
])('places the menu %s', (_, at, isMine, expected) =>
  expect(menuPositionOf(at, { width: 220, height: 160 }, { width: 390, height: 800 }, isMine)).toEqual(
    expected,
  ),
);
