import { act, renderHook } from '@testing-library/react-native';
import { ReelsObservers } from '../../data/kit/observers';
import { type ReelComment, ReelComments } from '../../data/reels/reelComments';
import { useReelComments } from './useReelComments';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'me' }, profile: null }) }));

test('removes the comments of a person who has just been blocked', async () => {
  let authors = ['friend', 'pest'];
  jest
    .spyOn(ReelComments, 'read')
    .mockImplementation(async () => authors.map((id) => ({ id }) as ReelComment));
  const onCount = jest.fn();
  const { result } = renderHook(() => useReelComments('reel', false, onCount));
  await act(async () => {});
  expect(result.current.pages.rows).toHaveLength(2);
  authors = ['friend'];
  await act(async () => ReelsObservers.notify('user_block_changed', { userId: 'pest', isBlocked: true }));
  expect(result.current.pages.rows).toEqual([{ id: 'friend' }]);
  expect(onCount.mock.lastCall[0]()).toBe(1);
});
