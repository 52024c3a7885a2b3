/*
 * Checks that a follow tapped by a guest is carried out once that guest has signed in. The hook
 * runs for real against a mocked session and a stubbed `TalentEngine`.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { TalentEngine } from '../../data/sport/talentEngine';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { usePlayerCard } from './usePlayerCard';

jest.mock('../../shell/session/useAuth');
jest.mock('../../shell/screens', () => ({
  openSignIn: jest.fn(),
  screenStack: { watch: () => () => {}, get: () => [] },
}));

test('follows the player after a guest has signed in', async () => {
  // Plays the part of the backend: `toggleFollow` adds to this set and `isFollowing` reads it.
  // `follows` can therefore turn true only through a write followed by a read.
  const fans = new Set<string>();
  const signIn = (id: string | null) =>
    jest.mocked(useAuth).mockReturnValue({ user: id && { id } } as ReturnType<typeof useAuth>);
  jest.spyOn(TalentEngine, 'getPlayer').mockResolvedValue({ id: 'tumi', follower_count: 0 } as never);
  for (const read of [
    'getOwnWords',
    'getCareer',
    'getRecentRatings',
    'findPlayerOf',
    'getOwnRating',
  ] as const)
    jest.spyOn(TalentEngine, read).mockResolvedValue(null as never);
  jest.spyOn(TalentEngine, 'isFollowing').mockImplementation(async (_, fan) => fans.has(fan ?? ''));
  jest.spyOn(TalentEngine, 'toggleFollow').mockImplementation(async (_, fan, was) => {
    if (!was) fans.add(fan!);
    return !was;
  });
  signIn(null);
  const { result, rerender } = renderHook(() => usePlayerCard('tumi'));
  await waitFor(() => expect(result.current.state).toBe('ready'));
  act(() => result.current.follow());
  // The guest's tap opens sign-in once and writes nothing yet.
  expect([openSignIn, TalentEngine.toggleFollow].map((one) => jest.mocked(one).mock.calls.length)).toEqual([
    1, 0,
  ]);
  // The new session reaches the hook with the rerender, which changes its `userId` from null to
  // "thandi".
  signIn('thandi');
  rerender({});
  await waitFor(() => expect(result.current.follows).toBe(true));
});
