/*
 * Checks when the app asks for location and how it reads a position, on a simulated Android phone.
 * Tests describe the phone in `mockPhone`, which the mocked `expo-location` functions read at each
 * call, and steer the system prompts through `mockAsked` and `mockSwitchOn`. The phone's state
 * carries over between tests, so they set the fields they depend on or put them back at the end.
 * The last test covers app visibility during a system prompt.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { getCurrentPositionAsync } from 'expo-location';
import { AppState } from 'react-native';
import { setConfirmHandler } from '../core/confirm';
import { storage } from '../core/store/storage';
import { LOCATION_CONSENT_KEY } from './place/locationConsentKey';
import { LocationService } from './place/locationService';
import { isPositionAllowed, readExactPosition, readPosition } from './place/position';
import { isSystemUiOpen, withSystemUi } from './systemUi';
import { useIsAppVisible } from './useIsAppVisible';

// Uses the real Android module, so that `withSystemUi` and `isSystemUiOpen` share their actual
// state here.
jest.mock('./systemUi', () => jest.requireActual('./systemUi.android'));
jest.mock('../core/settings/platform', () => ({ PLATFORM: 'android' }));

/**
 * Jest moves `jest.mock` calls to the top of the module and lets their factories use outer
 * variables only if the names start with `mock`.
 */
const mockMap = new Set<(found: object) => void>();
const mockSpot = (latitude: number) => ({ coords: { latitude, longitude: 28, accuracy: 500 } });
jest.mock('@maplibre/maplibre-react-native', () => ({
  LocationManager: {
    // Delivers a first position at once, at latitude -33. The test without Google services expects
    // -26, so this early one must not become the result.
    addListener(listener: (found: object) => void) {
      mockMap.add(listener);
      listener(mockSpot(-33));
    },
    removeListener: (listener: () => void) => void mockMap.delete(listener),
  },
}));

const mockPhone = { granted: true, status: 'undetermined', accuracy: 'fine', isOn: true };
const mockSwitchOn = jest.fn(async () => {});
const mockAsked = jest.fn(async () => {
  mockPhone.granted = true;
  return { granted: true };
});
jest.mock('expo-location', () => ({
  Accuracy: {},
  getForegroundPermissionsAsync: async () => ({
    granted: mockPhone.granted,
    status: mockPhone.status,
    android: { accuracy: mockPhone.accuracy },
  }),
  // Looks up `mockAsked` only when called, because the factory can run before that constant is
  // set.
  requestForegroundPermissionsAsync: () => mockAsked(),
  enableNetworkProviderAsync: () => mockSwitchOn(),
  getProviderStatusAsync: async () => ({
    locationServicesEnabled: mockPhone.isOn,
    networkAvailable: mockPhone.isOn,
  }),
  getCurrentPositionAsync: jest.fn(async () => ({ coords: { latitude: -26, longitude: 28, accuracy: 20 } })),
}));

beforeEach(async () => {
  // Clears the recorded calls but keeps the implementation, so a lasting answer set by one test
  // would reach the next.
  mockAsked.mockClear();
  await storage.set(LOCATION_CONSENT_KEY, 'yes');
});

test.each([
  ['accepts', 1],
  ['declines', 0],
])(
  'explains the location permission before the system prompt; a user who %s is asked once',
  async (answer, times) => {
    // Accepting the explanation leads to one system request, which is refused here; declining
    // leads to none. `status` stays `undetermined`, and only the declined explanation counts as a
    // refusal.
    Object.assign(mockPhone, { granted: false, status: 'undetermined', isOn: true });
    await storage.remove(LOCATION_CONSENT_KEY);
    const confirmMock = jest.fn(async () => answer === 'accepts');
    setConfirmHandler(confirmMock);
    mockAsked.mockResolvedValue({ granted: false });
    await LocationService.getUnasked();
    expect(mockAsked).toHaveBeenCalledTimes(times);
    expect(confirmMock.mock.calls).toEqual([
      [expect.objectContaining({ message: expect.stringContaining('roughly how far away you are') })],
    ]);
    await LocationService.getUnasked();
    expect(confirmMock).toHaveBeenCalledTimes(1);
    expect(await LocationService.hasRefused()).toBe(answer === 'declines');
    setConfirmHandler(null);
    // Removes the lasting refusal set above and restores the default, which grants the permission.
    mockAsked.mockReset().mockImplementation(async () => {
      mockPhone.granted = true;
      return { granted: true };
    });
  },
);

test.each([
  ['requests a missing location permission', { granted: false }, readPosition, 1],
  ['skips the request if permission is granted', {}, readPosition, 0],
  ['skips the request if precise location is granted', {}, readExactPosition, 0],
  ['requests precise location if only approximate is granted', { accuracy: 'coarse' }, readExactPosition, 1],
])('%s', async (_, phone, read, times) => {
  // The row's values come last and override the defaults: `coarse` leaves the permission granted,
  // yet an exact reading must still ask.
  Object.assign(mockPhone, { granted: true, accuracy: 'fine', isOn: true }, phone);
  expect(await read()).toMatchObject({ lat: -26, lon: 28 });
  expect(mockAsked).toHaveBeenCalledTimes(times);
});

test('asks again after a refusal only on a tap, and after a one-time permission expired', async () => {
  Object.assign(mockPhone, { granted: true, accuracy: 'fine', isOn: true });
  await readPosition();
  // A permission that was granted and used now reads as `denied`, as after a one-time grant. That
  // alone must not count as a refusal.
  Object.assign(mockPhone, { granted: false, status: 'denied' });
  expect(await LocationService.hasRefused()).toBe(false);
  // Refuses only the next request. The later `readPosition` gets the default answer again, which
  // grants it.
  mockAsked.mockResolvedValueOnce({ granted: false });
  expect(await LocationService.getUnasked()).toBeNull();
  expect(mockAsked).toHaveBeenCalledTimes(1);
  mockAsked.mockClear();
  expect(await LocationService.getUnasked()).toBeNull();
  expect(mockAsked).not.toHaveBeenCalled();
  expect(await readPosition()).toMatchObject({ lat: -26 });
  expect(mockAsked).toHaveBeenCalledTimes(1);
  mockPhone.status = 'undetermined';
});

test('a refused exact position doesn’t count as a refusal of the approximate one', async () => {
  Object.assign(mockPhone, { granted: true, accuracy: 'coarse', isOn: true });
  mockAsked.mockResolvedValueOnce({ granted: false });
  expect(await readExactPosition()).toBeNull();
  Object.assign(mockPhone, { granted: false, status: 'denied' });
  expect(await LocationService.hasRefused()).toBe(false);
  Object.assign(mockPhone, { status: 'undetermined', accuracy: 'fine' });
});

test('doesn’t prompt for enabling location without a user action', async () => {
  Object.assign(mockPhone, { granted: true, isOn: false });
  // `beforeEach` doesn't clear this mock, so calls from earlier tests would make the check below
  // fail.
  jest.mocked(getCurrentPositionAsync).mockClear();
  expect([await isPositionAllowed(), await LocationService.getUnasked()]).toEqual([false, null]);
  expect(getCurrentPositionAsync).not.toHaveBeenCalled();
  mockPhone.isOn = true;
  expect([await isPositionAllowed(), await LocationService.getUnasked()]).toMatchObject([true, { lat: -26 }]);
});

test('the prompt for enabling location doesn’t count as leaving the app', async () => {
  Object.assign(mockPhone, { granted: true, accuracy: 'fine', isOn: false });
  // Starts undefined, so the test also fails if the prompt never opens.
  let isAway: boolean | undefined;
  mockSwitchOn.mockImplementationOnce(async () => {
    isAway = !isSystemUiOpen();
    mockPhone.isOn = true;
  });
  expect(await readPosition()).toMatchObject({ lat: -26 });
  expect(isAway).toBe(false);
});

test('reads the position without Google services and then removes the listener', async () => {
  Object.assign(mockPhone, { granted: true, accuracy: 'fine', isOn: true });
  jest
    .mocked(getCurrentPositionAsync)
    .mockRejectedValueOnce(new Error('API is not available on this device'));
  const position = readExactPosition();
  // Wait for the fallback to subscribe; sending a position earlier would reach no listener.
  await waitFor(() => expect(mockMap.size).toBe(1));
  for (const listener of mockMap) listener(mockSpot(-26));
  // An accuracy of 500 metres becomes `offKm` 0.5.
  expect(await position).toEqual({ lat: -26, lon: 28, offKm: 0.5 });
  expect(mockMap.size).toBe(0);
});

test('throws if the user leaves location disabled', async () => {
  Object.assign(mockPhone, { granted: true, accuracy: 'fine', isOn: false });
  mockSwitchOn.mockRejectedValueOnce(new Error('refused'));
  await expect(readExactPosition()).rejects.toThrow('refused');
  expect(mockMap.size).toBe(0);
});

test('stays visible during a system prompt, but not when the user leaves', async () => {
  const listen = jest.spyOn(AppState, 'addEventListener');
  const { result } = await renderHook(useIsAppVisible);
  // Passes the state to every listener registered since the spy was set; `act` applies the
  // resulting renders.
  const setAppState = (state: 'active' | 'background') =>
    act(async () => listen.mock.calls.forEach(([, listener]) => void listener(state)));
  // Gets replaced once `withSystemUi` runs its callback. Calling the empty function instead would
  // leave `systemPrompt` pending forever.
  let answer = () => {};
  const systemPrompt = withSystemUi(() => new Promise<void>((resolve) => (answer = resolve)));
  await setAppState('background');
  expect(result.current).toBe(true);
  answer();
  await systemPrompt;
  await setAppState('active');
  expect(result.current).toBe(true);
  await setAppState('background');
  expect(result.current).toBe(false);
});
