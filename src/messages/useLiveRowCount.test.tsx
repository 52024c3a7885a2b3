/*
 * Checks that a failed count is repeated on recovery, and that a successful one isn't.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { requestsRecovered } from '../core/backend/connectionSignals';
import { AuthContext, type AuthState } from '../shell/session/useAuth';
import { useLiveRowCount } from './useLiveRowCount';

test('repeats a failed count when back online', async () => {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <AuthContext value={{ user: { id: 'me' } } as AuthState}>{children}</AuthContext>
  );
  // This watcher never calls `onReturn`, so the first count comes from the hook's 2000 ms timeout.
  const rows = { watch: () => () => {} };
  // Undefined stands for a failed count; the result stays 0.
  const count = jest.fn<Promise<number | undefined>, []>(async () => undefined);
  jest.useFakeTimers();
  const { result } = renderHook(() => useLiveRowCount(rows, count), { wrapper });
  await act(() => jest.advanceTimersByTimeAsync(2000));
  jest.useRealTimers();
  expect(count).toHaveBeenCalledTimes(1);
  expect(result.current).toBe(0);
  count.mockResolvedValue(3);
  await act(async () => requestsRecovered.emit());
  expect(result.current).toBe(3);
  await act(async () => requestsRecovered.emit());
  // The second signal adds no call, because the last count succeeded.
  expect(count).toHaveBeenCalledTimes(2);
});
