import { useSyncExternalStore } from 'react';

/**
 * Stores values by id, each with its own listeners, so that a change re-renders only the components that show
 * it.
 */
export function createKeyedStore<T>(defaultValue: T) {
  const values = new Map<string, T>();
  const listeners = new Map<string, Set<() => void>>();
  const notify = (id: string) => {
    for (const listener of listeners.get(id) ?? []) listener();
  };
  const get = (id: string) => values.get(id) ?? defaultValue;
  const set = (id: string, value: T) => {
    if (get(id) === value) return;
    values.set(id, value);
    notify(id);
  };
  return {
    get,
    set,
    /** Updates some fields of a value. Does nothing if they are equal. */
    change(id: string, fields: Partial<T>) {
      const now = get(id);
      const names = Object.keys(fields) as (keyof T)[];
      if (names.some((name) => fields[name] !== now[name])) set(id, { ...now, ...fields });
    },
    entries: () => [...values],
    clear() {
      const ids = [...values.keys()];
      values.clear();
      ids.forEach(notify);
    },
    watch(id: string, listener: () => void) {
      const ownListeners = listeners.get(id) ?? new Set();
      listeners.set(id, ownListeners.add(listener));
      return () => {
        ownListeners.delete(listener);
        if (!ownListeners.size && listeners.get(id) === ownListeners) listeners.delete(id);
      };
    },
  };
}

export type KeyedStore<T> = ReturnType<typeof createKeyedStore<T>>;

export const useKeyedValue = <T>(store: Pick<KeyedStore<T>, 'watch' | 'get'>, id: string): T =>
  useSyncExternalStore(
    (listener) => store.watch(id, listener),
    () => store.get(id),
    () => store.get(id),
  );
