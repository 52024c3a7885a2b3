/*
 * Keeps values and listeners in two maps under the same ids, so a write notifies just the
 * listeners of its id. The hook connects a component to one id through `watch` and `get`.
 */
import { useSyncExternalStore } from 'react';

/** Values by id, each with its own listeners: a change redraws what shows this one, and nothing else. */
export function createKeyed<T>(nothing: T) {
  const values = new Map<string, T>();
  const listeners = new Map<string, Set<() => void>>();
  const changed = (id: string) => {
    for (const listener of listeners.get(id) ?? []) listener();
  };
  const get = (id: string) => values.get(id) ?? nothing;
  const set = (id: string, value: T) => {
    // Compares by identity, so an object that was modified in place notifies nobody.
    if (get(id) === value) return;
    values.set(id, value);
    changed(id);
  };
  return {
    get,
    set,
    /** Changes some fields of a value; equal ones change nothing. */
    change(id: string, fields: Partial<T>) {
      const now = get(id);
      const names = Object.keys(fields) as (keyof T)[];
      if (names.some((name) => fields[name] !== now[name])) set(id, { ...now, ...fields });
    },
    entries: () => [...values],
    clear() {
      // The ids are collected first because listeners must run after the map is empty, when `get`
      // returns the default.
      const ids = [...values.keys()];
      values.clear();
      ids.forEach(changed);
    },
    watch(id: string, listener: () => void) {
      const here = listeners.get(id) ?? new Set();
      listeners.set(id, here.add(listener));
      return () => {
        here.delete(listener);
        // A repeated unsubscribe must not delete a newer set that was registered under the same
        // id.
        if (!here.size && listeners.get(id) === here) listeners.delete(id);
      };
    },
  };
}

export type Keyed<T> = ReturnType<typeof createKeyed<T>>;

export const useKeyed = <T>(store: Pick<Keyed<T>, 'watch' | 'get'>, id: string): T =>
  useSyncExternalStore(
    (listener) => store.watch(id, listener),
    () => store.get(id),
    () => store.get(id),
  );
