/*
 * Starts the app behind its biometric lock and checks that the location permission is requested
 * only once the lock is opened. Both Expo modules are replaced by fakes, and `mockFinger` decides
 * whether the fingerprint succeeds.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { render } from '@testing-library/react-native/pure';
import { requestForegroundPermissionsAsync } from 'expo-location';
import { Biometric } from '../../device/biometrics';
import { expectVisible, tapThrough } from './userActions';

jest.mock('expo-location', () => ({
  getForegroundPermissionsAsync: async () => ({ granted: false, status: 'undetermined' }),
  getProviderStatusAsync: async () => ({ locationServicesEnabled: true }),
  requestForegroundPermissionsAsync: jest.fn(async () => ({ granted: false, status: 'denied' })),
}));
/**
 * `authenticateAsync` reads this object at the moment it is called, so changing `success` later is
 * enough to let the unlock through.
 */
const mockFinger = { success: false };
jest.mock('expo-local-authentication', () => ({
  AuthenticationType: {},
  hasHardwareAsync: async () => true,
  isEnrolledAsync: async () => true,
  supportedAuthenticationTypesAsync: async () => [],
  authenticateAsync: async () => mockFinger,
}));

test('requests no location permission while the app is locked', async () => {
  // The variables and the lock must be set before the dynamic import, because a static import
  // would run the app's modules first.
  for (const name of ['URL', 'KEY']) process.env[`EXPO_PUBLIC_BACKEND_${name}`] = 'http://backend.invalid';
  await Biometric.setLockEnabled(true);
  const { App } = await import('../App');
  render(<App />);
  await expectVisible('Dav Orozo is locked');
  // A request could come late, so the absence is checked after a second.
  await pause(1000);
  expect(requestForegroundPermissionsAsync).not.toHaveBeenCalled();
  mockFinger.success = true;
  await tapThrough('Unlock');
  await expectVisible('Vuv Uvod');
  await pause(1000);
  expect(requestForegroundPermissionsAsync).toHaveBeenCalled();
});
