import { act, renderHook } from '@testing-library/react-native';
import { Linking } from 'react-native';

test('each link opens once, also one that comes while the app is locked', async () => {
  jest.spyOn(Linking, 'getInitialURL').mockResolvedValue('zuzez://event/friday');
  const listen = jest.spyOn(Linking, 'addEventListener');
  const { useDeviceLinks } = require('./useDeviceLinks');
  const openLink = jest.fn();
  const unlocked = () => renderHook(() => useDeviceLinks(openLink));

  const first = await unlocked();
  await act(async () => {});
  await act(async () => first.unmount());
  listen.mock.lastCall![1]({ url: 'zuzez://event/saturday' });
  await unlocked();
  await act(async () => {});
  expect(openLink.mock.calls).toEqual([[{ to: 'event', id: 'friday' }], [{ to: 'event', id: 'saturday' }]]);
});
