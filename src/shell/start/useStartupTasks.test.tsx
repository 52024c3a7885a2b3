/*
 * Runs the background tasks for a signed-in user while the connection returns every 4 seconds, and
 * counts the ticket saves under fake timers. The mocks keep sign-in loading and replace the
 * modules that other tasks import.
 */
import { act, renderHook } from '@testing-library/react-native';
import { backendReconnected } from '../../core/backend/connectionSignals';
import { TicketManager } from '../../data/events/door/ticketManager';
import { ThemeProvider } from '../../theme';
import { useStartupTasks } from './useStartupTasks';

jest.mock('../session/useAuth', () => ({ useAuth: () => ({ user: { id: 'thandi' }, loading: true }) }));
jest.mock('../identity/useIdentity', () => ({ useIdentity: () => ({ loading: true }) }));
// Without `VibeEconomyEngine` the glow task throws, and the hook swallows that error.
jest.mock('../../data/economy/vibeEconomyEngine', () => ({}));
jest.mock('../../data/notifications/missedDigest', () => ({ maybeSendMissedDigest: async () => {} }));

test('saves tickets regularly on an unstable connection', async () => {
  jest.useFakeTimers();
  const saveTicketsSpy = jest.spyOn(TicketManager, 'cacheUpcoming').mockResolvedValue();
  const { unmount } = await renderHook(() => useStartupTasks(true), { wrapper: ThemeProvider });
  for (let breaks = 0; breaks < 8; breaks++) {
    await act(() => jest.advanceTimersByTimeAsync(4000));
    backendReconnected.emit();
  }
  // Eight signals span 32 seconds, and one save per 8-second delay gives four calls. Restarting
  // the timer at each signal would give none.
  expect(saveTicketsSpy.mock.calls).toEqual(Array(4).fill(['thandi']));
  await unmount();
  jest.useRealTimers();
});
