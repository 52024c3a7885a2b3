import type { sessionStore } from './sessionStore';

let mockIsLocked = false;
let mockPlatform = 'ios';
jest.mock('../settings/platform', () => ({
  get PLATFORM() {
    return mockPlatform;
  },
}));
const mockKeychain = new Map<string, { value: string; level?: string }>();
let mockIsBroken = false;
const mockOpened = jest.fn();
const mockFiles = new Map<string, string>();
jest.mock('@react-native-async-storage/async-storage', () => ({
  getItem: async (key: string) => mockFiles.get(key) ?? null,
  setItem: async (key: string, value: string) => void mockFiles.set(key, value),
}));
// iOS: a value that is stored only for the unlocked phone can't be read while it is locked.
jest.mock('expo-secure-store', () => ({
  AFTER_FIRST_UNLOCK: 'after first unlock',
  async setItemAsync(key: string, value: string, options?: { keychainAccessible?: string }) {
    if (mockIsBroken) throw new Error('Keystore operation failed');
    mockKeychain.set(key, { value, level: options?.keychainAccessible });
  },
  async getItemAsync(key: string) {
    mockOpened();
    const entry = mockKeychain.get(key);
    if (mockIsLocked && entry?.level !== 'after first unlock') throw new Error('No interaction allowed');
    return entry?.value ?? null;
  },
  deleteItemAsync: async (key: string) => void mockKeychain.delete(key),
}));

const restart = () => {
  jest.resetModules();
  return jest.requireActual('./sessionStore').sessionStore as typeof sessionStore;
};

test('reads the session while the iPhone is locked', async () => {
  await restart().setItem('sign-in', 'of lebo');
  mockIsLocked = true;
  expect(await restart().getItem('sign-in')).toBe('of lebo');
});

test('reads the keychain once, and nothing after a sign-out', async () => {
  mockIsLocked = true;
  mockKeychain.set('sign-in', { value: 'of lebo' });
  const store = restart();
  await expect(store.getItem('sign-in')).rejects.toThrow();
  mockIsLocked = false;
  mockOpened.mockClear();
  expect(await Promise.all([store.getItem('sign-in'), store.getItem('sign-in')])).toEqual([
    'of lebo',
    'of lebo',
  ]);
  expect(await store.getItem('sign-in')).toBe('of lebo');
  expect(mockOpened).toHaveBeenCalledTimes(1);
  const leaving = store.removeItem('sign-in');
  expect(await store.getItem('sign-in')).toBeNull();
  await leaving;
  expect(await restart().getItem('sign-in')).toBeNull();
});

test('keeps the session in memory if the keychain is broken', async () => {
  mockIsBroken = true;
  const store = restart();
  jest.spyOn(console, 'warn').mockImplementation();
  await store.setItem('sign-in', 'of lebo');
  mockIsBroken = false;
  expect(await store.getItem('sign-in')).toBe('of lebo');
});

test('drops the session of a previous install on iOS only', async () => {
  await restart().setItem('sign-in', 'of lebo');
  expect(await restart().getItem('sign-in')).toBe('of lebo');
  mockFiles.clear();
  // Android deletes the session together with the app, and may lose the app's storage alone.
  mockPlatform = 'android';
  expect(await restart().getItem('sign-in')).toBe('of lebo');
  mockPlatform = 'ios';
  expect(await restart().getItem('sign-in')).toBeNull();
  expect(await restart().getItem('sign-in')).toBeNull();
});
