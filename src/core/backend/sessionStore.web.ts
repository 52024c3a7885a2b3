import { browserStore } from '../store/browserStore';

/** Browsers have no keychain, but their storage is bound to the app's origin. */
export const sessionStore = {
  getItem: (key: string) => browserStore.get(key),
  setItem: (key: string, value: string) => browserStore.set(key, value),
  removeItem: (key: string) => browserStore.remove(key),
  /** Calls the listener when another tab removes the key. Tests run without a window. */
  watchRemoval(key: string, listener: () => void) {
    globalThis.addEventListener?.('storage', (change) => {
      // Another user may have signed in since.
      if (change.key === key && browserStore.get(key) === null) listener();
    });
  },
};
