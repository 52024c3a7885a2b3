import { act, renderHook } from '@testing-library/react-native';
import { ReelsObservers } from '../../data/kit/observers';
import { useStoryNavigation } from './useStoryNavigation';

jest.mock('../../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'me' } }) }));
jest.mock('./stories', () => ({
  readStoryRings: jest.fn(),
  markStoriesViewed: jest.fn(),
  readStories: async (person: string) => [{ id: `${person} at the bar` }, { id: `${person} at home` }],
}));

test('continues with the next person after the author was blocked', async () => {
  const people = ['pest', 'friend'].map((id) => ({ id, username: id, avatar_url: null }));
  const onClose = jest.fn();
  const { result } = renderHook(() =>
    useStoryNavigation({ people, startWith: 'pest', onClose } as Parameters<typeof useStoryNavigation>[0]),
  );
  await act(async () => {});
  expect(result.current.story?.id).toBe('pest at the bar');
  await act(async () => ReelsObservers.notify('user_block_changed', { userId: 'pest', isBlocked: true }));
  expect(result.current.story?.id).toBe('friend at the bar');
  expect(onClose).not.toHaveBeenCalled();
});
