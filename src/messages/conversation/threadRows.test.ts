/*
 * Checks how rows, partial changes and newly read pages are merged into the known messages, and
 * which request state the rows give. Ids are single characters, so `ids` can turn a list into a
 * short string to compare. Where nothing changes, `toBe` demands the same array and not just an
 * equal one.
 */
import type { DirectMessage } from '../../data/records';
import { requestOf, withChanges, withNewest, withRows } from './threadRows';

const at = (second: string) => `2027-01-08T20:00:${second}+00:00`;
/**
 * The id doubles as the second: row('3') is from 20:00:03. A letter needs a second of its own, or
 * the time can't be parsed.
 */
const row = (id: string, second = `0${id}`, more: Partial<DirectMessage> = {}) =>
  ({ id, created_at: at(second), body: id, sender_id: 'me', deleted_at: null, ...more }) as DirectMessage;
const ids = (rows: DirectMessage[]) => rows.map(({ id }) => id).join('');
const [one, two, three, four, five] = ['1', '2', '3', '4', '5'].map((id) => row(id));

test('messages stand by their time, then by id, whatever road and order they came by', () => {
  const later = row('a', '02.5');
  expect(ids(withRows([one, three], [later, two]))).toBe('12a3');
  // Finer than a thousandth of a second, and the same moment.
  expect(ids(withRows([], [row('c', '01.123457'), row('d', '01.123456'), row('b', '01.123457')]))).toBe(
    'dbc',
  );
  const known = [one, two];
  expect(withRows(known, [{ ...two }])).toBe(known);
  // A row that arrives already deleted isn't added.
  expect(withRows(known, [{ ...three, deleted_at: at('04') }])).toBe(known);
});

test('a change is laid over its message alone; one of another conversation adds nothing', () => {
  const known = [one, two];
  expect(withChanges(known, [{ id: '9', created_at: at('00'), sender_id: 'her' }])).toBe(known);
  const read = withChanges(known, [{ id: '2', read_at: at('05') }]);
  expect(read).toEqual([one, { ...two, read_at: at('05') }]);
  expect(read[0]).toBe(one);
  expect(withChanges(known, [{ id: '1', deleted_at: at('05') }])).toEqual([two]);
});

// The columns are the known ids, whether older ones existed, the page read, the size asked for,
// and the expected ids and `hasOlder`. With '1234' known and '245' read, 3 goes because it is
// missing within the span of the page, while 1 is older than the page and stays. A full page '345'
// that doesn't touch '12' replaces it, as messages may lie between them.
test.each([
  ['the first answer', '', false, '123', 3, '123', true],
  ['all there is', '', false, '12', 3, '12', false],
  ['one deleted meanwhile, further up kept', '1234', false, '245', 3, '1245', false],
  ['more was missed than was read', '12', false, '345', 3, '345', true],
  ['nothing is left', '12', true, '', 3, '', false],
])('the newest are read: %s', (_, known, hadOlder, page, asked, shown, hasOlder) => {
  const all: Record<string, DirectMessage> = { 1: one, 2: two, 3: three, 4: four, 5: five };
  const of = (text: string) => [...text].map((id) => all[id]);
  const read = withNewest({ rows: of(known), hasOlder: hadOlder }, of(page), asked);
  expect([ids(read.rows), read.hasOlder]).toEqual([shown, hasOlder]);
});

const [mine, hers] = [{ sender_id: 'me' }, { sender_id: 'her' }].map((sender) => ({
  ...sender,
  request_accepted: false,
}));
test.each([
  ['nothing', [], 'none'],
  ['my lines alone', [mine, mine], 'pending'],
  ['hers alone', [hers], 'incoming_request'],
  ['an answer', [hers, mine], 'accepted'],
  ['hers, let in', [{ ...hers, request_accepted: true }], 'accepted'],
  ['mine, to a match', [{ ...mine, request_accepted: true }], 'accepted'],
])('where two people stand after %s', (_, rows, stands) => expect(requestOf(rows, 'me')).toBe(stands));
