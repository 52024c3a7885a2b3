/**
 * Key prefix of cached server data. If storage is full, these entries make room for tickets and unsent
 * messages.
 */
export const CACHE_PREFIX = '@zuzez_cache:';

const memory = new Map<string, string>();

const getLocalStorage = () => {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
};

/** Wraps `localStorage`. If that is disabled or full, values last until the page is closed. */
export const browserStore = {
  get: (key: string) => memory.get(key) ?? getLocalStorage()?.getItem(key) ?? null,
  set(key: string, value: string) {
    const store = getLocalStorage();
    const write = () => {
      if (!store) throw new Error('No storage');
      store.setItem(key, value);
      memory.delete(key);
    };
    try {
      write();
    } catch {
      try {
        for (const name of Object.keys(store ?? {}))
          if (name.startsWith(CACHE_PREFIX)) store?.removeItem(name);
        write();
      } catch {
        memory.set(key, value);
      }
    }
  },
  remove(key: string) {
    memory.delete(key);
    getLocalStorage()?.removeItem(key);
  },
  keys: () => [...new Set([...memory.keys(), ...Object.keys(getLocalStorage() ?? {})])],
};
