import { act, renderHook } from '@testing-library/react-native';
import { startTransition, useLayoutEffect } from 'react';
import { AppState } from 'react-native';
import { localDay } from '../../core/time/time';
import { FeedManager } from '../../data/events/feeds/feedManager';
import { INITIAL_FILTER } from '../feedFilter';
import { useFeedFilter } from '../useFeedFilter';
import { readFeedPage } from './readFeedPage';
import { useFeedPages } from './useFeedPages';

jest.mock('./readFeedPage', () => ({ readFeedPage: jest.fn(() => new Promise(() => {})) }));
const given = { userId: null, isReady: true, interests: [], refreshKey: 0, keepsPlace: () => false };

test('a pill that is pressed while a typed word still waits for its turn leaves the list at rest', () => {
  const { result } = renderHook(() => {
    const narrowing = useFeedFilter();
    const { filter } = narrowing;
    const { loadMore } = useFeedPages({ ...given, filter });
    // A list whose end is in view says so again whenever it gets other rows.
    useLayoutEffect(() => loadMore(), [filter]);
    return narrowing;
  });
  act(() => {
    startTransition(() => result.current.choose({ query: 'piano' }));
    result.current.choose({ category: 'music' });
  });
  expect(result.current.filter).toMatchObject({ query: 'piano', category: 'music' });
});

test('a list asked for by a clock that ran a day ahead is read anew once the clock is right', async () => {
  jest.useFakeTimers({ now: new Date('2027-01-01T21:00') });
  const listeners = new Set<(state: never) => void>();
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
  jest.setSystemTime(new Date('2026-12-31T21:00'));
  await setAppState('active');
  expect([days[0], days.at(-1)]).toEqual(['2027-01-01', '2026-12-31']);
});

test('a next page that fails is asked for again only by the reader', async () => {
  jest.useFakeTimers();
  const events = Array.from({ length: 8 }, (_, index) => ({ id: `e${index}`, event_date: '2030-01-01' }));
  jest.mocked(readFeedPage).mockReset();
  jest.mocked(readFeedPage).mockImplementation(async ({ page }) => {
    if (page) throw new Error('no answer');
    return { events, hidden: [], hasMore: true, askedAt: Date.now() } as never;
  });
  const { result } = renderHook(() => {
    const pages = useFeedPages({ ...given, filter: { ...INITIAL_FILTER, mode: 'all' } });
    // As a list does whose end is in view.
    useLayoutEffect(() => pages.loadMore());
    return pages;
  });
  const wait = () => act(() => jest.advanceTimersByTimeAsync(5000));
  await wait();
  expect(result.current.failed).toBe(true);
  expect(readFeedPage).toHaveBeenCalledTimes(2);
  act(() => result.current.retryMore());
  await wait();
  expect(readFeedPage).toHaveBeenCalledTimes(3);
});

test('the second page is added once it is cached, and the third one waits for the reader', async () => {
  jest.useFakeTimers();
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
  const prefetch = jest.spyOn(FeedManager, 'prefetchPage').mockImplementation((_, ready) => {
    onReady = ready;
  });
  renderHook(() => useFeedPages({ ...given, filter: INITIAL_FILTER }));
  const wait = () => act(() => jest.advanceTimersByTimeAsync(5000));
  await wait();
  expect(readFeedPage).toHaveBeenCalledTimes(1);
  onReady?.();
  await wait();
  expect(jest.mocked(readFeedPage).mock.calls.map(([{ page }]) => page)).toEqual([0, 1]);
  expect(prefetch).toHaveBeenCalledTimes(1);
});
