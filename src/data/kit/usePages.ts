import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { useBackOnline } from '../../device/useBackOnline';
import type { LoadState } from '../../ui/ListStates';
import { QueryCache } from './queryCache';
import { OwnPageCache } from './twoLevelCache';
import { useOutdated } from './useOutdated';

export interface Page<T> {
  rows: T[];
  /** How many there are in all; where nobody counts them, one more than is known while there are more. */
  total: number;
}

const PAGE = 40;
const FRESH_MS = 30 * 60_000;

interface Held<T> {
  state: LoadState;
  list?: Page<T>;
  /** Whether it was read since it is shown, and at which turn. */
  turn?: number;
}

/**
 * A long list of the signed-in person's own, a page at a time. Coming back to it asks for nothing, unless something
 * has put the key out of date; without a connection its beginning stands as this device last saw it. Another `turn`
 * reads it anew. Each key wants a component of its own.
 */
export function usePages<T extends { id: string | number }>(
  key: string,
  read: (from: number, to: number, last: T | undefined) => Promise<Page<T> | undefined>,
  turn = 0,
) {
  const changes = useOutdated(key);
  const [held, setHeld] = useState<Held<T>>(() => ({
    state: 'loading',
    list: QueryCache.getStale<Page<T>>(key) ?? undefined,
  }));
  const [hidden, setHidden] = useState<ReadonlySet<T['id']>>(new Set());
  const start = useLatest();
  const known = held.list?.rows ?? [];

  const load = async (from: number, to: number) => {
    const isLatest = start();
    setHeld((now) => ({ ...now, state: 'loading' }));
    const page = await read(from, to - 1, from ? known.at(-1) : undefined).catch(() => undefined);
    const kept = page || known.length ? undefined : await OwnPageCache.getStale<Page<T>>(key);
    if (!isLatest()) return;
    if (!page) return setHeld((now) => ({ ...now, state: 'error', list: now.list ?? kept ?? undefined }));
    // Something new may have pushed the rest down by some places.
    const ids = new Set(from ? known.map(({ id }) => id) : []);
    const rows = [...(from ? known : []), ...page.rows.filter(({ id }) => !ids.has(id))];
    const list = { rows, total: page.rows.length < to - from ? rows.length : page.total };
    QueryCache.set(key, list, FRESH_MS);
    if (!from) void OwnPageCache.save(key, { ...list, rows: rows.slice(0, PAGE) });
    setHeld({ state: 'ready', list, turn });
  };
  const renew = () => load(0, Math.max(PAGE, known.length));

  const onShown = useEffectEvent(() => {
    if (held.turn !== turn || !QueryCache.get(key)) void renew();
  });
  useEffect(() => onShown(), [key, turn, changes]);
  useBackOnline(() => {
    if (held.state === 'error') void renew();
  });

  const rows = known.filter(({ id }) => !hidden.has(id));
  return {
    state: held.state,
    rows,
    total: (held.list?.total ?? 0) - (known.length - rows.length),
    reload: () => void renew(),
    /** Reads on, if there is more. */
    more() {
      if (held.state === 'ready' && known.length < (held.list?.total ?? 0))
        void load(known.length, known.length + PAGE);
    },
    /** Takes a row out of sight; the answer puts it back in its place. */
    hide(id: T['id']) {
      setHidden((now) => new Set(now).add(id));
      return () => setHidden((now) => new Set([...now].filter((one) => one !== id)));
    },
  };
}

export type Pages<T extends { id: string | number }> = ReturnType<typeof usePages<T>>;
