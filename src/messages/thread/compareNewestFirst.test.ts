/*
 * Checks the message order together with the page helpers that keep a list sorted by it while rows
 * arrive one by one, as a page or late. Rows are written as one-letter ids, so a whole list reads
 * as a string such as `321`.
 */
import { addMissingRow, mergeFirstPage, upsertRow } from '../../data/kit/pageRows';
import type { DirectMessage } from '../../data/records';
import { compareNewestFirst } from './compareNewestFirst';

const at = (second: string) => `2027-01-08T20:00:${second}+00:00`;
/**
 * A digit id also sets the time, so `3` is written at second 03. Letter ids need their second
 * passed.
 */
const row = (id: string, second = `0${id}`, more: Partial<DirectMessage> = {}) =>
  ({ id, created_at: at(second), body: id, sender_id: 'me', deleted_at: null, ...more }) as DirectMessage;
/** Joins the ids in list order, newest first. */
const ids = (rows: DirectMessage[]) => rows.map(({ id }) => id).join('');
const rule = { idOf: ({ id }: DirectMessage) => id, order: compareNewestFirst };

test('sorts messages by time, then by id', () => {
  // Adds the rows one at a time to an empty list, so the result shows where each was inserted.
  const arrive = (...rows: DirectMessage[]) =>
    ids(
      rows.reduce((merged, message) => upsertRow(merged, message, rule), {
        rows: [] as DirectMessage[],
        hasMore: false,
      }).rows,
    );
  // `a` at 2.5 seconds lands between 3 and 2, although it arrives before 2.
  expect(arrive(row('1'), row('3'), row('a', '02.5'), row('2'))).toBe('3a21');
  // The backend's timestamps have microseconds; messages with equal timestamps are sorted by id.
  expect(arrive(row('c', '01.123457'), row('d', '01.123456'), row('b', '01.123457'))).toBe('cbd');
});

test.each([
  ['first page', '', false, '321', 3, '321', true],
  ['all rows on one page', '21', false, '21', 3, '21', false],
  ['deleted row, with older rows kept', '4321', false, '542', 3, '5421', false],
  ['no overlap with the list', '21', false, '543', 3, '543', true],
  ['all rows deleted', '21', true, '', 3, '', false],
])(
  'merges the newest page into the list: %s',
  (_, merged, hadOlder, page, pageSize, expectedIds, hasOlder) => {
    // For `4321` and the page `542`, 3 is missing between 4 and 2 and so was deleted, while 1 is
    // older than the page and stays. Without overlap, as with `21` and `543`, there may be a gap,
    // so the old rows go.
    const of = (text: string) => [...text].map((id) => row(id));
    const read = mergeFirstPage(
      { rows: of(merged), hasMore: hadOlder },
      { rows: of(page), hasMore: page.length === pageSize },
      rule,
    );
    expect([ids(read.rows), read.hasMore]).toEqual([expectedIds, hasOlder]);
  },
);

test('ignores late copies of messages that are already newer', () => {
  const read = { ...row('1'), read_at: at('05'), reaction: '🔥' };
  const merged = { rows: [read], hasMore: false };
  // `toBe` asks for the very same object: the late copy lacks `read_at` and `reaction` and must
  // not replace the row that has them.
  expect(addMissingRow(merged, row('1'), rule)).toBe(merged);
  expect(ids(addMissingRow(merged, row('2'), rule).rows)).toBe('21');
});
