/*
 * Checks that a later backend response overrules the phone's offline report, both in `isOffline`
 * and in the hook that polls it.
 */
import NetInfo from '@react-native-community/netinfo';
import { act, renderHook } from '@testing-library/react-native';
import { backendClient } from '../../core/backend/backendClient';
import { isOffline } from './connection';
import { useIsOffline } from './useIsOffline';

jest.mock('@react-native-community/netinfo', () => ({ addEventListener: jest.fn(() => () => {}) }));
const says = (isInternetReachable: boolean) =>
  act(async () => {
    // Replays the report to the listeners in order of subscription, so `connection.ts` updates its
    // state before the hook reads it.
    for (const [listener] of jest.mocked(NetInfo.addEventListener).mock.calls)
      listener({ isConnected: true, isInternetReachable } as never);
  });
const ask = async () => void (await backendClient.from('events').select('id'));

test('is online while the backend responds, even if the phone reports no internet', async () => {
  jest.useFakeTimers({ now: 1_000_000 });
  const { result: hook } = await renderHook(useIsOffline);
  const fetchMock = jest.spyOn(globalThis, 'fetch');
  fetchMock.mockImplementation(async () => new Response('[]', { status: 200 }));
  await act(ask);
  await says(false);
  expect([isOffline(), hook.current]).toEqual([true, true]);
  // The first response came at the same instant as the disconnection and doesn't count. This one
  // is five seconds later.
  jest.setSystemTime(1_005_000);
  await act(ask);
  // Passes the hook's polling interval of 2000 ms once.
  await act(async () => jest.advanceTimersByTime(3000));
  expect([isOffline(), hook.current]).toEqual([false, false]);
  // The device reports the same state again when another component subscribes.
  await says(false);
  expect(hook.current).toBe(false);
  // A failed request ends the overruling, so the phone's report counts again.
  fetchMock.mockRejectedValue(new TypeError('Network request failed'));
  await act(ask);
  expect(isOffline()).toBe(true);
});
