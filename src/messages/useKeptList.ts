import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLatest } from '../core/hooks/useLatest';
import { storage } from '../core/store/storage';
import type { LoadState } from '../ui/ListStates';

/** As much as fits on a screen or two. */
const KEPT = 30;

type Change<T> = (list: T[]) => T[];

interface Held<T> {
  /** Null until something is known. */
  list: T[] | null;
  state: LoadState;
  isRefreshing: boolean;
}

/**
 * A list of the signed-in person that is there at once: as it was read last, also without a connection, until a good
 * answer comes. A failure takes nothing away. The key names the person; the list begins anew with another.
 */
export function useKeptList<T>(key: string, read: () => Promise<T[] | undefined>) {
  const [held, setHeld] = useState<Held<T>>({ list: null, state: 'loading', isRefreshing: false });
  const start = useLatest();
  /** What was heard while a load is on its way: its answer may not know of it. */
  const heard = useRef<Change<T>[]>([]);

  const load = async (isRefreshing = false) => {
    const isLatest = start();
    setHeld((now) => ({ ...now, state: now.state === 'error' ? 'loading' : now.state, isRefreshing }));
    heard.current = [];
    const answer = await read().catch(() => undefined);
    if (!isLatest()) return;
    const list = answer && heard.current.reduce((known, next) => next(known), answer);
    setHeld((now) => ({
      list: list ?? now.list,
      state: list ? 'ready' : 'error',
      isRefreshing: false,
    }));
    if (list) void storage.setJson(key, { data: list.slice(0, KEPT), ts: Date.now() });
  };

  const begin = useEffectEvent(async () => {
    void load();
    const kept = await storage.getJson<{ data?: T[] }>(key);
    if (Array.isArray(kept?.data) && kept.data.length)
      setHeld((now) => (now.list ? now : { ...now, list: kept.data! }));
  });
  useEffect(() => void begin(), [key]);

  return {
    ...held,
    reload: () => void load(),
    refresh: () => void load(true),
    /** Puts in what is heard live; the same list changes nothing. */
    change(next: Change<T>) {
      heard.current.push(next);
      setHeld((now) => {
        const list = now.list && next(now.list);
        return list === now.list ? now : { ...now, list };
      });
    },
  };
}
