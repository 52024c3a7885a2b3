import { keptSession } from './ownSession';
import { sessionStore } from './sessionStore';

let mockIsLocked = false;
let mockPlatform = 'ios';
jest.mock('../settings/platform', () => ({
  get PLATFORM() {
    return mockPlatform;
  },
}));
const mockKeychain = new Map<string, { value: string; level?: string }>();
const mockFiles = new Map<string, string>();
jest.mock('@react-native-async-storage/async-storage', () => ({
  getItem: async (key: string) => mockFiles.get(key) ?? null,
  setItem: async (key: string, value: string) => void mockFiles.set(key, value),
}));
// As an iPhone does it: what was put away for an unlocked phone alone raises on a locked one.
jest.mock('expo-secure-store', () => ({
  AFTER_FIRST_UNLOCK: 'after first unlock',
  setItemAsync: async (key: string, value: string, options?: { keychainAccessible?: string }) =>
    void mockKeychain.set(key, { value, level: options?.keychainAccessible }),
  async getItemAsync(key: string) {
    const found = mockKeychain.get(key);
    if (mockIsLocked && found?.level !== 'after first unlock') throw new Error('No interaction allowed');
    return found?.value ?? null;
  },
  deleteItemAsync: async (key: string) => void mockKeychain.delete(key),
}));

test('who answers under a notice of a locked iPhone is still signed in', async () => {
  const { SESSION_KEY } = jest.requireActual('./ownSession');
  await sessionStore.setItem(SESSION_KEY, JSON.stringify({ user: { id: 'lebo' } }));
  mockIsLocked = true;
  expect((await keptSession())?.user.id).toBe('lebo');
});

test('whoever installs a deleted app again on an iPhone is not the person before', async () => {
  mockIsLocked = false;
  const restart = () => {
    jest.resetModules();
    return jest.requireActual('./sessionStore').sessionStore as typeof sessionStore;
  };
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
