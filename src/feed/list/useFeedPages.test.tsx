/*
 * Runs `useFeedPages` with a mocked `readFeedPage`, so that each test decides when a page arrives,
 * fails or reports more. Loading is driven by effects, timers and app-wide signals, so the tests
 * advance fake timers inside `act` and then look at the requests made or the state returned. The
 * mock is shared, and tests that count requests reset it first.
 */
import { act, renderHook } from '@testing-library/react-native';
import { startTransition, useLayoutEffect } from 'react';
import { AppState } from 'react-native';
import { requestsRecovered } from '../../core/backend/connectionSignals';
import { localDay } from '../../core/time/time';
import { markScroll } from '../../core/whenIdle';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { INITIAL_FILTER } from '../feedFilter';
import { useFeedFilter } from '../useFeedFilter';
import { readFeedPage } from './readFeedPage';
import { useFeedPages } from './useFeedPages';

// The default promise never settles, so without another implementation the hook stays busy with
// its first page.
jest.mock('./readFeedPage', () => ({ readFeedPage: jest.fn(() => new Promise(() => {})) }));
const given = { userId: null, isReady: true, interests: [], refreshKey: 0, keepsPlace: () => false };

test('applies a category during a pending search without an endless loop', () => {
  const { result } = renderHook(() => {
    const narrowing = useFeedFilter();
    const { filter } = narrowing;
    const { loadMore } = useFeedPages({ ...given, filter });
    // FlashList calls `onEndReached` after every change of its rows while the end is visible.
    useLayoutEffect(() => loadMore(), [filter]);
    return narrowing;
  });
  // The urgent category change renders while the query's transition is still pending. Each render
  // with a new filter calls `loadMore` from the layout effect, which would loop if it set state
  // unconditionally.
  act(() => {
    startTransition(() => result.current.choose({ query: 'piano' }));
    result.current.choose({ category: 'music' });
  });
  expect(result.current.filter).toMatchObject({ query: 'piano', category: 'music' });
});

test('refetches a list that was requested with the clock a day ahead', async () => {
  // Without an offset the string is read as local time, so `localDay` gives the same day in every
  // time zone.
  jest.useFakeTimers({ now: new Date('2027-01-01T21:00') });
  const listeners = new Set<(state: never) => void>();
  // Collects the listeners so that the test can play the app going to the background and coming
  // back.
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_, listener) => {
    listeners.add(listener as never);
    return { remove: () => listeners.delete(listener as never) } as never;
  });
  const days: string[] = [];
  jest.mocked(readFeedPage).mockImplementation(async () => {
    days.push(localDay());
    return { events: [], hidden: [], hasMore: false, askedAt: Date.now() };
  });
  renderHook(() => useFeedPages({ ...given, filter: INITIAL_FILTER }));
  await act(() => jest.advanceTimersByTimeAsync(1000));
  const setAppState = (state: string) =>
    act(async () => {
      for (const listener of listeners) listener(state as never);
    });
  await setAppState('background');
  // On resume the hook compares days as strings: '2027-01-01' > '2026-12-31' means that the list
  // starts after today, so it is requested again instead of just losing its past events.
  jest.setSystemTime(new Date('2026-12-31T21:00'));
  await setAppState('active');
  expect([days[0], days.at(-1)]).toEqual(['2027-01-01', '2026-12-31']);
});

test('retries a failed next page only when the user asks for it', async () => {
  jest.useFakeTimers();
  // Eight events exceed the hook's minimum of five, so it doesn't ask for the next page by itself.
  const events = Array.from({ length: 8 }, (_, index) => ({ id: `e${index}`, event_date: '2030-01-01' }));
  jest.mocked(readFeedPage).mockReset();
  jest.mocked(readFeedPage).mockImplementation(async ({ page }) => {
    if (page) throw new Error('no answer');
    return { events, hidden: [], hasMore: true, askedAt: Date.now() } as never;
  });
  const { result } = renderHook(() => {
    const pages = useFeedPages({ ...given, filter: { ...INITIAL_FILTER, mode: 'all' } });
    // Simulates a list whose end is always visible.
    useLayoutEffect(() => pages.loadMore());
    return pages;
  });
  const wait = () => act(() => jest.advanceTimersByTimeAsync(5000));
  await wait();
  expect(result.current.failed).toBe(true);
  // One request for the first page and one for the failed second. `loadMore` keeps marking the end
  // as reached after each render, so it is `failed` alone that stops further requests.
  expect(readFeedPage).toHaveBeenCalledTimes(2);
  act(() => result.current.retryMore());
  await wait();
  expect(readFeedPage).toHaveBeenCalledTimes(3);
});

test('loads a failed next page once the backend is available again', async () => {
  jest.useFakeTimers();
  const events = Array.from({ length: 8 }, (_, index) => ({ id: `e${index}`, event_date: '2030-01-01' }));
  let isAvailable = false;
  jest.mocked(readFeedPage).mockReset();
  // The second page fails until the backend is available, and is then the last one.
  jest.mocked(readFeedPage).mockImplementation(async ({ page }) => {
    if (page && !isAvailable) throw new Error('no answer');
    return { events, hidden: [], hasMore: !page, askedAt: Date.now() } as never;
  });
  const { result } = renderHook(() => useFeedPages({ ...given, filter: { ...INITIAL_FILTER, mode: 'all' } }));
  const wait = () => act(() => jest.advanceTimersByTimeAsync(5000));
  await wait();
  // FlashList calls `onEndReached` only once for the same rows.
  act(() => result.current.loadMore());
  await wait();
  expect(result.current.failed).toBe(true);
  isAvailable = true;
  act(() => requestsRecovered.emit());
  await wait();
  // `retryMore` clears `failed` before the page has arrived, so `hasMore` is checked too: it turns
  // false only with the second page.
  expect([result.current.failed, result.current.loaded.hasMore]).toEqual([false, false]);
});

test('appends the cached second page after the first scroll, and loads the third on scrolling', async () => {
  jest.useFakeTimers();
  // The year grows with the page number (2030, 2031), so later pages follow in time order.
  const rows = (page: number) =>
    Array.from({ length: 8 }, (_, index) => ({ id: `${page}-${index}`, event_date: `203${page}-01-01` }));
  jest.mocked(readFeedPage).mockReset();
  jest
    .mocked(readFeedPage)
    .mockImplementation(
      async ({ page = 0 }) =>
        ({ events: rows(page), hidden: [], hasMore: true, askedAt: Date.now() }) as never,
    );
  let onReady: (() => void) | undefined;
  // Keeps the callback instead of fetching, so the test chooses when the second page counts as
  // cached.
  const prefetch = jest.spyOn(FeedManager, 'prefetchPage').mockImplementation((_, ready) => {
    onReady = ready;
  });
  renderHook(() => useFeedPages({ ...given, filter: INITIAL_FILTER }));
  const wait = () => act(() => jest.advanceTimersByTimeAsync(5000));
  await wait();
  expect(readFeedPage).toHaveBeenCalledTimes(1);
  // The second page waits for the first scroll.
  expect(prefetch).not.toHaveBeenCalled();
  // Releases the prefetch that the first load had queued for the first scroll.
  markScroll();
  await wait();
  // The hook now waits for an idle moment, with a timeout of 3000 ms, which the five seconds of
  // `wait` cover. Then it marks the end as reached, and that loads page 1.
  onReady?.();
  await wait();
  expect(jest.mocked(readFeedPage).mock.calls.map(([{ page }]) => page)).toEqual([0, 1]);
  // A page loaded automatically doesn't prefetch its successor. Otherwise the feed would go on
  // loading page after page without the user scrolling.
  expect(prefetch).toHaveBeenCalledTimes(1);
});
