import { browserStore } from '../store/browserStore';

/** A browser has no keychain; its own storage is bound to the app's origin. */
export const sessionStore = {
  getItem: (key: string) => browserStore.get(key),
  setItem: (key: string, value: string) => browserStore.set(key, value),
  removeItem: (key: string) => browserStore.remove(key),
  /** Hears when another tab takes it off this device. Tests run without a window. */
  watchRemoval(key: string, listener: () => void) {
    globalThis.addEventListener?.('storage', (change) => {
      // Somebody else may have signed in since.
      if (change.key === key && browserStore.get(key) === null) listener();
    });
  },
};
