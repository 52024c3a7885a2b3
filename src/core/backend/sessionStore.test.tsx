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
// As an iPhone does it: what was put away for an unlocked phone alone raises on a locked one.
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

test('who answers under a notice of a locked iPhone is still signed in', async () => {
  await restart().setItem('sign-in', 'of lebo');
  mockIsLocked = true;
  expect(await restart().getItem('sign-in')).toBe('of lebo');
});

test('the keychain is opened once, again after it could not be read, and never tells who has signed out', async () => {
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

test('whoever has a phone with a broken keychain can sign in all the same', async () => {
  mockIsBroken = true;
  const store = restart();
  jest.spyOn(console, 'warn').mockImplementation();
  await store.setItem('sign-in', 'of lebo');
  mockIsBroken = false;
  expect(await store.getItem('sign-in')).toBe('of lebo');
});

test('whoever installs a deleted app again on an iPhone is not the person before', async () => {
  await restart().setItem('sign-in', 'of lebo');
  expect(await restart().getItem('sign-in')).toBe('of lebo');
  mockFiles.clear();
  // It takes the sign-in away with the app, and its storage may be lost without it.
  mockPlatform = 'android';
  expect(await restart().getItem('sign-in')).toBe('of lebo');
  mockPlatform = 'ios';
  expect(await restart().getItem('sign-in')).toBeNull();
  expect(await restart().getItem('sign-in')).toBeNull();
});
