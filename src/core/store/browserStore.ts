const memory = new Map<string, string>();

const local = () => {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
};

/** The browser's storage; where it is switched off, values last as long as the page. */
export const browserStore = {
  get: (key: string) => memory.get(key) ?? local()?.getItem(key) ?? null,
  set(key: string, value: string) {
    try {
      const store = local();
      if (!store) throw new Error('No storage');
      store.setItem(key, value);
      memory.delete(key);
    } catch {
      memory.set(key, value);
    }
  },
  remove(key: string) {
    memory.delete(key);
    local()?.removeItem(key);
  },
  keys: () => [...new Set([...memory.keys(), ...Object.keys(local() ?? {})])],
};
