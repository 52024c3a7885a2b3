/*
 * Mounts the startup hook with fake timers and reports a restored connection every 4 seconds, to
 * check how often tickets are saved. Sign-in stays in its loading state, so the hook's position
 * and prewarm effects return early, while the ticket effect needs only the user id.
 */
import { act, renderHook } from '@testing-library/react-native';
import { backAgain } from '../../core/backend/backAgain';
import { TicketManager } from '../../data/events/door/ticketManager';
import { ThemeProvider } from '../../theme';
import { useStartUp } from './useStartUp';

jest.mock('../session/useAuth', () => ({ useAuth: () => ({ user: { id: 'thandi' }, loading: true }) }));
jest.mock('../identity/useIdentity', () => ({ useIdentity: () => ({ loading: true }) }));
jest.mock('../../data/economy/vibeEconomyEngine', () => ({}));
jest.mock('../../data/notifications/missedDigest', () => ({ maybeSendMissedDigest: async () => {} }));

test('tickets are laid by also where the line comes and goes every few seconds, and not each time', async () => {
  jest.useFakeTimers();
  const keep = jest.spyOn(TicketManager, 'keepSoon').mockResolvedValue();
  const { unmount } = await renderHook(() => useStartUp(true), { wrapper: ThemeProvider });
  for (let breaks = 0; breaks < 8; breaks++) {
    await act(() => jest.advanceTimersByTimeAsync(4000));
    backAgain.tell();
  }
  // Saves fall at 8, 16, 24 and 32 seconds: a signal at 4 seconds finds a timer pending and
  // changes nothing, and the one at 8 seconds starts the next.
  expect(keep.mock.calls).toEqual(Array(4).fill(['thandi']));
  await unmount();
  jest.useRealTimers();
});
