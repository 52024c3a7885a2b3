import { act, renderHook } from '@testing-library/react-native';
import { invalidate } from '../data/kit/invalidate';
import { ReelsObservers } from '../data/kit/observers';
import { type Reel, ReelsRepository } from '../data/reels/reelsRepository';
import { useReels } from './useReels';

jest.mock('../shell/session/useAuth', () => ({ useAuth: () => ({ user: { id: 'me' }, loading: false }) }));
jest.mock('../data/people/viewerAge', () => ({ loadViewerAge: async () => 30, viewerAgeSync: () => 30 }));
jest.mock('../data/kit/broadcasts', () => ({ watchBroadcasts: () => () => {} }));

test('removes a blocked person from all loaded reels', async () => {
  let all = Array.from({ length: 125 }, (_, index) => ({
    id: `${index}`,
    user_id: [95, 100, 110].includes(index) ? 'pest' : 'friend',
  }));
  jest.spyOn(ReelsRepository, 'getReelsFeed').mockImplementation(async ({ size = 30, after } = {}) => {
    const from = after ? Number(after.id) + 1 : 0;
    return all.filter(({ id }) => Number(id) >= from).slice(0, size) as Reel[];
  });
  const { result } = renderHook(() => useReels({ initialReelId: null, onInitialReelHandled: () => {} }));
  await act(async () => {});
  for (let page = 0; page < 4; page++) await act(async () => result.current.pages.more());
  await act(async () => result.current.deckPosition.goTo('100'));
  expect(result.current.reel?.user_id).toBe('pest');

  all = all.filter(({ user_id }) => user_id !== 'pest');
  await act(async () => {
    invalidate('block');
    ReelsObservers.notify('user_block_changed', { userId: 'pest', isBlocked: true });
  });
  expect(result.current.reel?.id).toBe('101');
  expect(result.current.pages.rows.filter(({ user_id }) => user_id === 'pest')).toEqual([]);
});

test('requests the list once when the tab changes', async () => {
  const request = jest.spyOn(ReelsRepository, 'getReelsFeed').mockResolvedValue([{ id: '1' }] as Reel[]);
  const { result } = renderHook(() => useReels({ initialReelId: null, onInitialReelHandled: () => {} }));
  await act(async () => {});
  request.mockClear();
  await act(async () => result.current.showTab('following'));
  expect(request).toHaveBeenCalledTimes(1);
});
