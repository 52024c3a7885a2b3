import { act, renderHook } from '@testing-library/react-native';
import { EventFollows, followDefaults } from '../../data/events/eventFollows';
import { useEventFollow } from './useEventFollow';

test('shows the stored state if the response to a follow is lost', async () => {
  let isStored = false;
  jest.spyOn(Date, 'now').mockReturnValue(Date.now());
  jest.spyOn(EventFollows, 'read').mockImplementation(async () => (isStored ? followDefaults(false) : null));
  jest.spyOn(EventFollows, 'save').mockImplementation(async () => {
    isStored = true;
    return false;
  });
  const { result } = renderHook(() => useEventFollow({ eventId: 'deep', userId: 'thandi', isSport: false }));
  await act(async () => {});
  await act(async () => void (await result.current.toggle()));
  expect(result.current.isFollowing).toBe(true);
});
