/** Copies of what can be read again begin so: on a full device they make room for tickets and unsent words. */
export const CACHE_PREFIX = '@zuzez_cache:';

const memory = new Map<string, string>();

const getLocalStorage = () => {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
};

/** The browser's storage; where it is switched off, values last as long as the page. */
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
