/*
 * Follows links from the device to the `openLink` callback of `useDeviceLinks`. Mounting the hook
 * stands for unlocking and unmounting it for locking, while `AppLockGate` stays mounted until the
 * simulated restart.
 */
import { act, renderHook } from '@testing-library/react-native';
import { Linking } from 'react-native';
import { Biometric } from '../../device/biometrics';
import { renderInApp } from '../../ui/testing';
import { AppLockGate } from '../lock/AppLockGate';
import { useDeviceLinks } from './useDeviceLinks';

test('opens each link once, also links received while locked', async () => {
  jest.spyOn(Biometric, 'isLockEnabled').mockResolvedValue(false);
  jest.spyOn(Linking, 'getInitialURL').mockResolvedValue('zuzez://event/friday');
  const listen = jest.spyOn(Linking, 'addEventListener');
  const openLink = jest.fn();
  const unlock = () => renderHook(() => useDeviceLinks(openLink));
  const lock = ({ unmount }: Awaited<ReturnType<typeof unlock>>) => act(async () => unmount());
  const start = () => renderInApp(<AppLockGate>{null}</AppLockGate>);

  const app = await start();
  await lock(await unlock());
  // Calls the registered URL handler while no hook is mounted, so this link has to wait for the
  // next unlock.
  listen.mock.lastCall![1]({ url: 'zuzez://event/saturday' });
  await lock(await unlock());
  expect(openLink.mock.calls.map(([{ id }]) => id)).toEqual(['friday', 'saturday']);

  await act(async () => app.unmount());
  await start();
  await unlock();
  // The last call was "saturday" before the restart, so "friday" here shows that a new start
  // delivers the initial link again.
  expect(openLink.mock.lastCall).toEqual([{ to: 'event', id: 'friday' }]);
});
