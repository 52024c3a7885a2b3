import { act, renderHook } from '@testing-library/react-native';
import { GuestList, type ListedGuest } from '../data/events/guestList';
import { useGuestList } from './useGuestList';

jest.mock('../eventkit/useEventNews', () => ({ useEventNews: () => {} }));

test('without signal the door still finds a name in the list that it has read, and the list comes back', async () => {
  const guests = ['naledi', 'sipho'].map((username, at) => ({ id: `${at}bcdef01-2`, username }));
  const read = jest.spyOn(GuestList, 'read').mockResolvedValue(guests as ListedGuest[]);
  const { result, rerender } = renderHook(({ text }: { text: string }) => useGuestList('party', { text }), {
    initialProps: { text: '' },
  });
  const names = async (text: string) => {
    rerender({ text });
    await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
    return [result.current.state, ...result.current.rows.map(({ username }) => username)];
  };
  expect(await names('')).toEqual(['ready', 'naledi', 'sipho']);
  read.mockResolvedValue(undefined);
  expect(await names('@Nal')).toEqual(['error', 'naledi']);
  expect(await names('1BCDEF01')).toEqual(['error', 'sipho']);
  expect(await names('thandi')).toEqual(['error']);
  expect(await names('')).toEqual(['error', 'naledi', 'sipho']);
});
