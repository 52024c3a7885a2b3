import { keptSession } from './ownSession';
import { sessionStore } from './sessionStore';

let mockIsLocked = false;
// As an iPhone does it: what was put away for an unlocked phone alone raises on a locked one.
jest.mock('expo-secure-store', () => {
  const kept = new Map<string, { value: string; level?: string }>();
  return {
    AFTER_FIRST_UNLOCK: 'after first unlock',
    setItemAsync: async (key: string, value: string, options?: { keychainAccessible?: string }) =>
      void kept.set(key, { value, level: options?.keychainAccessible }),
    async getItemAsync(key: string) {
      const found = kept.get(key);
      if (mockIsLocked && found?.level !== 'after first unlock') throw new Error('No interaction allowed');
      return found?.value ?? null;
    },
  };
});

test('who answers under a notice of a locked iPhone is still signed in', async () => {
  const { SESSION_KEY } = jest.requireActual('./ownSession');
  await sessionStore.setItem(SESSION_KEY, JSON.stringify({ user: { id: 'lebo' } }));
  mockIsLocked = true;
  expect((await keptSession())?.user.id).toBe('lebo');
});
