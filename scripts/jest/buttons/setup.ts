// Enable features that wait for their launch.
process.env.EXPO_PUBLIC_LAUNCH = 'everything';

Object.assign(globalThis, (globalThis as any).lent, {
  // Let React render on its own, without `act`.
  IS_REACT_ACT_ENVIRONMENT: false,
  // Skip the welcome tutorial.
  __E2E__: true,
  // Skip preloading, which would slow down the tests.
  requestIdleCallback: () => 0,
});

// Ignore expected errors: refused queries, and requests after the last test.
const { error } = console;
console.error = (...args) => /permission denied|fetch failed/.test(String(args[0])) || error(...args);
require('react-native-reanimated').configureReanimatedLogger({ strict: false });

// Treat every rendered element as visible.
jest
  .requireActual('@react-native/jest-preset/jest/MockNativeMethods')
  .default.measureInWindow.mockImplementation((callback: (...box: number[]) => void) =>
    callback(0, 0, 390, 44),
  );
jest.mock(
  'react-native-safe-area-context',
  () => jest.requireActual('react-native-safe-area-context/jest/mock').default,
);
// Remove toasts without an exit animation.
jest.mock('../../../src/ui/toast/ToastMotion', () => ({
  TOAST_EXIT_MS: 0,
  ToastMotion: jest.requireActual('react-native').View,
}));

// Mock the parts that exist only on phones.
jest.mock('../../../src/core/settings/origin', () => ({
  developmentHost: () => '',
  pageOrigin: () => '',
  pageSetting: () => '',
}));
jest.mock('expo-video', () => ({
  VideoView: jest.requireActual('react-native').View,
  createVideoPlayer: () => ({
    addListener() {},
    replaceAsync: async () => {},
    play() {},
    pause() {},
    release() {},
  }),
}));
jest.mock('expo-crypto', () => ({ getRandomValues: jest.requireActual('node:crypto').randomFillSync }));
jest.mock('expo-secure-store', () => {
  const storedValues = new Map<string, string>();
  return {
    getItemAsync: async (key: string) => storedValues.get(key) ?? null,
    setItemAsync: async (key: string, value: string) => void storedValues.set(key, value),
    deleteItemAsync: async (key: string) => void storedValues.delete(key),
  };
});
jest.mock('expo-notifications', () => {
  const listen = () => ({ remove() {} });
  return {
    AndroidImportance: {},
    setNotificationHandler() {},
    setNotificationCategoryAsync: async () => {},
    setNotificationChannelAsync: async () => {},
    getPermissionsAsync: async () => ({ granted: true }),
    getExpoPushTokenAsync: async () => ({ data: 'ExponentPushToken[this-phone]' }),
    getLastNotificationResponse: () => null,
    addPushTokenListener: listen,
    addNotificationResponseReceivedListener: listen,
  };
});

// Gifts are disabled on phones. Enable them to test their buttons.
require('../../../src/core/settings/features').FEATURES.gifting = true;
