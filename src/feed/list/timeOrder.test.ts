/*
 * Checks how pages that arrive one at a time become one list sorted by time. The result of one
 * `addPageByTime` call goes into the next, so its `heldBack` events travel along with the shown
 * ones, and lists are compared as strings of ids against a fixed `NOW`.
 */
import type { Event } from '../../data/records';
import { addPageByTime, eventsBehindPage } from './timeOrder';

const NOW = new Date('2026-03-07T14:00+02:00');
const at = (id: string, event_date: string, event_time: string, more: object = {}) =>
  ({ id, event_date, event_time, ...more }) as Event;
const ids = (events: Event[]) => events.map(({ id }) => id).join(' ');

/**
 * At 14:00 `over` has ended and is left out, while `running` stays because it ends at 18:00.
 */
const first = [
  at('over', '2026-03-07', '08:00', { end_time: '09:00' }),
  at('running', '2026-03-07', '12:00', { end_time: '18:00' }),
  at('five', '2026-03-07', '17:00'),
];
/**
 * `five` repeats the first page's last event and must be dropped by its id.
 */
const second = [
  at('five', '2026-03-07', '17:00'),
  at('eight', '2026-03-07', '20:00'),
  // The backend lists exhibitions that began earlier after the day's other events.
  at('weeks', '2026-03-01', '10:00', { end_date: '2026-03-28' }),
];
const third = [at('sunday', '2026-03-08', '11:00')];

test('holds back events until earlier ones on later pages have loaded', () => {
  const page = (events: Event[], hasMore: boolean) => ({ events, hasMore, days: null });
  const firstPage = addPageByTime({ events: [] }, page(first, true), NOW);
  expect(ids(firstPage.events)).toBe('running five');
  const two = addPageByTime(firstPage, page(second, true), NOW);
  expect(ids(two.events)).toBe('running five eight weeks');
  const three = addPageByTime(two, page(third, false), NOW);
  expect(ids(three.events)).toBe('running five eight weeks sunday');

  // Refetching a changed first page keeps the later pages.
  const refetchedPage = [...first.slice(0, 2), at('six', '2026-03-07', '18:00')];
  // `five` (17:00) sorts before the new last row `six` (18:00), so its absence from the refetched
  // page means it is gone. Only what comes after `six` is carried over.
  const all = [...refetchedPage, ...eventsBehindPage(three, refetchedPage)];
  expect(ids(addPageByTime({ events: [] }, page(all, false), NOW).events)).toBe(
    'running six eight weeks sunday',
  );
});

test('lists events of new accounts at the end of a search', () => {
  const searchResults = [
    at('real', '2026-03-20', '19:00'),
    at('copy', '2026-03-10', '19:00', { stands_last: true }),
    at('on', '2026-03-07', '12:00', { stands_last: true, end_time: '18:00' }),
  ];
  const page = { days: null, isSearch: true, hasMore: true };
  const firstPage = addPageByTime({ events: [] }, { ...page, events: searchResults.slice(0, 1) }, NOW);
  const two = addPageByTime(firstPage, { ...page, events: searchResults.slice(1), hasMore: false }, NOW);
  expect(ids(two.events)).toBe('real on copy');
  // Appending never inserts above `real`, so the two-page case would put it first anyway. Only a
  // single page shows that `isSearch` makes the difference.
  expect(
    ids(addPageByTime({ events: [] }, { ...page, events: searchResults, isSearch: false }, NOW).events),
  ).toBe('on copy real');
  expect(ids(addPageByTime({ events: [] }, { ...page, events: searchResults }, NOW).events)).toBe(
    'real on copy',
  );
});
