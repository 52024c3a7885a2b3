/*
 * Checks that guest names stay searchable when reads fail. The first test fills the cache through
 * the list itself, the second through prefetching, and both then make `GuestList.read` return
 * `undefined` to play the lost connection. The cache outlives a mounted hook, so steps build on
 * one another and their order matters.
 */
import { act, renderHook } from '@testing-library/react-native';
import { runSignOutHandlers } from '../core/store/userSession';
import { GuestList, type GuestListEntry } from '../data/events/door/guestList';
import { clearCachedGuests, updateCachedCheckIn, useGuestList, usePrefetchGuestNames } from './useGuestList';

// Without live broadcasts, the rows can come from the mocked reads and the cache alone.
jest.mock('../eventkit/useEventBroadcasts', () => ({ useEventBroadcasts: () => {} }));

test('finds cached guests by name when offline', async () => {
  const guests = ['naledi', 'sipho', 'lebo'].map((username, index) => ({
    id: `${index}bcdef01-2`,
    user_id: username,
    username,
  }));
  const read = jest.spyOn(GuestList, 'read').mockResolvedValue(guests as GuestListEntry[]);
  const open = () =>
    renderHook(({ text }: { text: string }) => useGuestList('party', { text }), {
      initialProps: { text: '' },
    });
  const { result, rerender, unmount } = open();
  const names = async (text: string) => {
    rerender({ text });
    // Waits in real time, so that the debounced text and the read it starts can settle before the
    // result is checked.
    await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
    return [result.current.state, ...result.current.rows.map(({ username }) => username)];
  };
  expect(await names('')).toEqual(['ready', 'naledi', 'sipho', 'lebo']);
  // This search result carries a check-in time for one guest. It must update that guest's cached
  // entry without pushing the other two out, which the empty search further down confirms.
  read.mockResolvedValue([{ ...guests[0], checked_in_at: '2026-03-14T20:00:00Z' } as GuestListEntry]);
  expect(await names('naledi')).toEqual(['ready', 'naledi']);
  read.mockResolvedValue(undefined);
  expect(await names('@Nal')).toEqual(['error', 'naledi']);
  // Matches by ticket reference instead of name: sipho has index 1 and therefore the id
  // "1bcdef01-2".
  expect(await names('1BCDEF01')).toEqual(['error', 'sipho']);
  expect(await names('thandi')).toEqual(['error']);
  expect(await names('')).toEqual(['error', 'naledi', 'sipho', 'lebo']);

  // Switching from the scanner to the names remounts the list.
  unmount();
  // Runs while no list is mounted, so the change has to reach the next mount through the cache. It
  // looks for `user_id`, which the sample guests share with their username.
  updateCachedCheckIn('party', 'lebo', '2026-03-14T20:05:00Z');
  const reopened = open().result;
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  expect(reopened.current.rows.map(({ username, checked_in_at }) => [username, !!checked_in_at])).toEqual([
    ['naledi', true],
    ['sipho', false],
    ['lebo', true],
  ]);
});

test('prefetches thousands of guest names while scanning tickets', async () => {
  // Later guests are 1 ms older, which gives the newest-first order that the cache relies on to
  // tell later pages apart.
  const guests = Array.from({ length: 2300 }, (_, index) => ({
    id: `${index}`.padStart(8, '0'),
    username: `guest_${index}`,
    created_at: new Date(2e12 - index).toISOString(),
  })) as GuestListEntry[];
  const read = jest.spyOn(GuestList, 'read');
  const signal = (isThere: boolean) =>
    read.mockImplementation(async (_, { size = 50, after } = {}) => {
      // Continues behind the last guest of the previous page: after id "00000049" the next page
      // starts at index 50.
      const from = after ? guests.findIndex(({ id }) => id === after.id) + 1 : 0;
      return isThere ? guests.slice(from, from + size) : undefined;
    });
  const wait = () => act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  const search = async (text: string) => {
    // The status must be "going", because prefetching stores its guests under that list.
    const { result, unmount } = renderHook(() => useGuestList('hall', { text, status: 'going' }));
    await wait();
    unmount();
    return result.current.rows.map(({ username }) => username);
  };
  const scan = async () => {
    signal(true);
    const { rerender } = renderHook(
      ({ isAtDoor }: { isAtDoor: boolean }) => usePrefetchGuestNames('hall', isAtDoor),
      {
        initialProps: { isAtDoor: false },
      },
    );
    await wait();
    // The spy also holds earlier calls, so the difference is what counts the reads caused by
    // arriving at the door.
    const before = read.mock.calls.length;
    rerender({ isAtDoor: true });
    await wait();
    return read.mock.calls.length - before;
  };
  // All 2300 guests have to arrive in 3 reads; pages of the default 50 would take 46.
  expect(await scan()).toBe(3);
  // Loading the first page must not remove the other guests from the cache.
  expect(await search('')).toHaveLength(50);
  // The last guest is far beyond the first page of 50, so finding it offline proves that the later
  // pages are still cached.
  signal(false);
  expect(await search('guest_2299')).toEqual(['guest_2299']);

  // Each round scans again because the round before emptied the cache. Reads fail before `forget`
  // runs, so the search cannot fetch the names anew.
  for (const forget of [() => clearCachedGuests('hall'), runSignOutHandlers]) {
    await scan();
    signal(false);
    forget();
    expect(await search('guest_2299')).toEqual([]);
  }
});
