import type { Echo } from '../../data/events/night/echoes';
import { mergeRequests } from '../../data/events/night/requestBoard';
import { ownPersonCard } from '../../data/people/personCard';
import type { Event } from '../../data/records';
import { crowdVerdictOf, isCrowdMeterOpen } from './crowdVerdict';
import { buildEchoThreads, withStableOrder } from './echoThreads';
import { averageRatingOf } from './ratingCriteria';
import { requestBoardOf } from './requestBoards';

test.each([
  [{}, undefined, 0, 0],
  [{ 3: 1 }, 'Packed', 1, 1],
  [{ 1: 4 }, 'Chilled', 0.08, 4],
  [{ 1: 1, 2: 1 }, 'Busy', 0.25, 2],
  [{ 2: 1, 3: 1 }, 'Packed', 0.75, 2],
])('crowdVerdictOf(%j) returns %s', (totals, label, fill, voters) => {
  const verdict = crowdVerdictOf(totals);
  expect([verdict.level?.label, verdict.fill, verdict.voters]).toEqual([label, fill, voters]);
});

test.each([
  ['the morning of the event day', '2026-03-07T08:00:00Z', false, true],
  ['after midnight, during the event', '2026-03-07T23:30:00Z', true, true],
  ['the night before', '2026-03-06T21:59:00Z', false, false],
  ['the morning after', '2026-03-08T06:00:00Z', true, false],
])('whether the crowd meter is open: %s', (_, now, hasStarted, isAsked) => {
  const party = { event_date: '2026-03-07', event_time: '20:00', end_time: '04:00' } as Event;
  expect(isCrowdMeterOpen(party, hasStarted, new Date(now))).toBe(isAsked);
});

const echo = (id: string, minute: number, parent_id: string | null = null): Echo => ({
  id,
  parent_id,
  body: id,
  likes: 0,
  is_liked: false,
  created_at: `2026-03-07T20:${minute}:00Z`,
  profiles: ownPersonCard(id, { username: `${id}'s` }),
});

test('groups replies of any depth into one thread, oldest first', () => {
  const list = [
    echo('third', 40, 'second'),
    echo('top', 10),
    echo('lost', 50, 'elsewhere'),
    echo('second', 30, 'first'),
    echo('first', 20, 'top'),
  ];
  expect(
    buildEchoThreads(list).map(({ top, replies }) => [top.id, ...replies.map((r) => [r.echo.id, r.to])]),
  ).toEqual([['top', ['first', "top's"], ['second', "first's"], ['third', "second's"]], ['lost']]);
});

test('keeps visible echoes in place', () => {
  expect(withStableOrder(['a', 'b'], ['b', 'c', 'a'], false)).toEqual(['a', 'b', 'c']);
  expect(withStableOrder(['a', 'b'], ['c', 'b', 'a'], true)).toEqual(['c', 'a', 'b']);
});

test.each([
  [5, 0, 0, 5],
  [4, 5, 0, 5],
  [1, 0, 2, 2],
  [3, 4, 4, 4],
  [2, 2, 3, 2],
])('averages %i, %i and %i stars to %i', (overall, atmosphere, organisation, average) => {
  expect(averageRatingOf({ overall, atmosphere, organisation })).toBe(average);
});

test.each<[string | null, string[], string]>([
  ['Music', [], 'The Jukebox'],
  ['dating', ['house_party'], 'The Jukebox'],
  ['biz', ['summit'], 'The Forum'],
  ['edu', [], 'The Forum'],
  ['religion', ['prayer'], 'The Forum'],
  ['art', ['gallery'], 'The Showcase'],
  ['wellness', ['breathwork'], 'The Focus'],
  ['wellness', ['fitness'], 'The Fixture'],
  ['food', ['braai', 'amapiano'], 'The Menu'],
  ['knitting', [], 'The Showcase'],
  ['politics', ['townhall'], 'The Spotlight'],
  [null, [], 'The Spotlight'],
])('the request board of %s with %j is %s', (category, categories, type) => {
  expect(requestBoardOf({ category, categories }).type).toBe(type);
});

const request = (id: string, vote_count: number, minute = 59) => ({
  id,
  vote_count,
  content: id,
  is_live: false,
  created_at: `2026-12-25T20:${minute}:00+00:00`,
});
const twenty = Array.from({ length: 20 }, (_, index) => request(`r${index}`, 40 - index, 40 - index));

test.each([
  ['sorts by votes', [request('a', 2), request('b', 1)], { b: request('b', 3) }, 'b a'],
  ['adds a new request', [request('a', 2)], { c: request('c', 1) }, 'a c'],
  ['removes a withdrawn request', [request('a', 2), request('b', 1)], { a: null }, 'b'],
  ['adds a popular request to a full list', twenty, { up: request('up', 99) }, 'up r0 r1'],
  ['returns undefined when a full list shrinks', twenty, { r3: null }, undefined],
])('merges updated requests: %s', (_, requests, changed, first) => {
  const board = mergeRequests(requests, changed);
  expect(
    board
      ?.map(({ id }) => id)
      .slice(0, 3)
      .join(' '),
  ).toBe(first);
  expect(board?.length ?? 0).toBeLessThanOrEqual(20);
});

test("keeps the latest and the viewer's own requests on a full board", () => {
  const ownRequest = { ...request('mine', 1, 10), is_mine: true };
  const requestsById = Object.fromEntries(
    [50, 51, 52, 53, 54, 55].map((at) => [`new${at}`, request(`new${at}`, 1, at)]),
  );
  const board = mergeRequests([...twenty, ownRequest], requestsById)?.map(({ id }) => id);
  expect(board?.slice(20)).toEqual(['new55', 'new54', 'new53', 'new52', 'new51', 'mine']);
});
