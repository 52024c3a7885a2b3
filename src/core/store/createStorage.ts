type MaybePromise<T> = T | Promise<T>;

interface KeyValueStore {
  get(key: string): MaybePromise<string | null>;
  set(key: string, value: string): MaybePromise<void>;
  remove(key: string): MaybePromise<void>;
  keys(): MaybePromise<string[]>;
}

/** Called before every change. Null means that the key is removed. */
type Watcher = (key: string, value: string | null) => void;

/** Wraps a key-value store. Never throws: failed reads return null, failed writes return false. */
export function createStorage(store: KeyValueStore) {
  const watchers = new Set<Watcher>();

  const change = async (key: string, value: string | null) => {
    for (const watcher of watchers) watcher(key, value);
    try {
      await (value === null ? store.remove(key) : store.set(key, value));
      return true;
    } catch {
      return false;
    }
  };

  const get = async (key: string) => {
    try {
      return (await store.get(key)) ?? null;
    } catch {
      return null;
    }
  };

  return {
    get,
    set: (key: string, value: string) => change(key, value),
    remove: (key: string) => change(key, null),

    /** Returns null if nothing is stored or the JSON is invalid. */
    async getJson<T = any>(key: string): Promise<T | null> {
      const text = await get(key);
      try {
        return text === null ? null : JSON.parse(text);
      } catch {
        return null;
      }
    },
    setJson: (key: string, value: unknown) => change(key, JSON.stringify(value)),

    async keys(prefix = ''): Promise<string[]> {
      try {
        return (await store.keys()).filter((key) => key.startsWith(prefix));
      } catch {
        return [];
      }
    },
    async removeAll(prefix: string) {
      for (const key of await this.keys(prefix)) await change(key, null);
    },

    /** Adds a watcher. Returns an unsubscribe function. */
    watch(watcher: Watcher) {
      watchers.add(watcher);
      return () => {
        watchers.delete(watcher);
      };
    },
  };
}
