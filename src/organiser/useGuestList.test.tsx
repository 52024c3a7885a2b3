import { act, renderHook } from '@testing-library/react-native';
import { GuestList, type ListedGuest } from '../data/events/guestList';
import { rememberArrival, useGuestList } from './useGuestList';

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
  rememberArrival('party', 'lebo');
  const again = open().result;
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  expect(again.current.rows.map(({ username, checked_in_at }) => [username, !!checked_in_at])).toEqual([
    ['naledi', true],
    ['sipho', false],
    ['lebo', true],
  ]);
});
