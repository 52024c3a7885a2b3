import { act, renderHook } from '@testing-library/react-native';
import { forgetPerson } from '../core/store/personal';
import { GuestList, type ListedGuest } from '../data/events/door/guestList';
import { forgetGuests, rememberCheckIn, useGuestList, useNamesAhead } from './useGuestList';

jest.mock('../eventkit/useEventNews', () => ({ useEventNews: () => {} }));

test('without signal the door still finds a name in the list that it has read, and the list comes back', async () => {
  const guests = ['naledi', 'sipho', 'lebo'].map((username, at) => ({
    id: `${at}bcdef01-2`,
    user_id: username,
    username,
  }));
  const read = jest.spyOn(GuestList, 'read').mockResolvedValue(guests as ListedGuest[]);
  const open = () =>
    renderHook(({ text }: { text: string }) => useGuestList('party', { text }), {
      initialProps: { text: '' },
    });
  const { result, rerender, unmount } = open();
  const names = async (text: string) => {
    rerender({ text });
    await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
    return [result.current.state, ...result.current.rows.map(({ username }) => username)];
  };
  expect(await names('')).toEqual(['ready', 'naledi', 'sipho', 'lebo']);
  read.mockResolvedValue([{ ...guests[0], checked_in_at: '2026-03-14T20:00:00Z' } as ListedGuest]);
  expect(await names('naledi')).toEqual(['ready', 'naledi']);
  read.mockResolvedValue(undefined);
  expect(await names('@Nal')).toEqual(['error', 'naledi']);
  expect(await names('1BCDEF01')).toEqual(['error', 'sipho']);
  expect(await names('thandi')).toEqual(['error']);
  expect(await names('')).toEqual(['error', 'naledi', 'sipho', 'lebo']);

  // From the scanner back to the names.
  unmount();
  rememberCheckIn('party', 'lebo', '2026-03-14T20:05:00Z');
  const again = open().result;
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  expect(again.current.rows.map(({ username, checked_in_at }) => [username, !!checked_in_at])).toEqual([
    ['naledi', true],
    ['sipho', false],
    ['lebo', true],
  ]);
});

test('whoever has only scanned finds each of thousands of guests by name once the signal has gone', async () => {
  const guests = Array.from({ length: 2300 }, (_, at) => ({
    id: `${at}`.padStart(8, '0'),
    username: `guest_${at}`,
    created_at: new Date(2e12 - at).toISOString(),
  })) as ListedGuest[];
  const read = jest.spyOn(GuestList, 'read');
  const signal = (isThere: boolean) =>
    read.mockImplementation(async (_, { size = 50, after } = {}) => {
      const from = after ? guests.findIndex(({ id }) => id === after.id) + 1 : 0;
      return isThere ? guests.slice(from, from + size) : undefined;
    });
  const wait = () => act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  const found = async (text: string) => {
    const { result, unmount } = renderHook(() => useGuestList('hall', { text, status: 'going' }));
    await wait();
    unmount();
    return result.current.rows.map(({ username }) => username);
  };
  const scan = async () => {
    signal(true);
    const { rerender } = renderHook(
      ({ isAtDoor }: { isAtDoor: boolean }) => useNamesAhead('hall', isAtDoor),
      {
        initialProps: { isAtDoor: false },
      },
    );
    await wait();
    const before = read.mock.calls.length;
    rerender({ isAtDoor: true });
    await wait();
    return read.mock.calls.length - before;
  };
  expect(await scan()).toBe(3);
  // The names, as far as they are shown, take nobody out of what is known.
  expect(await found('')).toHaveLength(50);
  signal(false);
  expect(await found('guest_2299')).toEqual(['guest_2299']);

  for (const forget of [() => forgetGuests('hall'), forgetPerson]) {
    await scan();
    signal(false);
    forget();
    expect(await found('guest_2299')).toEqual([]);
  }
});
