import { useEffect, useEffectEvent } from 'react';
import type { WriteResult } from '../../core/backend/requests';
import { DeviceSync, type SyncedAction } from './deviceSync';
import { type TapOptions, useTaps } from './useTaps';

/** Number of users for each switch, and the viewer's own ones. */
export interface ToggleCounts {
  counts: Record<string, number>;
  mine: readonly string[];
}

interface ToggleOptions<T>
  extends Pick<TapOptions<T, boolean>, 'subject' | 'refetchKey' | 'read' | 'message' | 'unconfirmedMessage'> {
  /** The result may contain the new total, which includes changes from other devices. */
  write: (key: string, on: boolean) => Promise<WriteResult<unknown>>;
}

/** Switches the viewer's own one. Without a new total, the count changes by one. */
function withToggle<T extends ToggleCounts>(data: T, key: string, on: boolean, total?: number): T {
  const { counts, mine } = data;
  const count = total ?? Math.max(0, (counts[key] ?? 0) + Number(on) - Number(mine.includes(key)));
  return {
    ...data,
    counts: { ...counts, [key]: count },
    mine: [...mine.filter((otherKey) => otherKey !== key), ...(on ? [key] : [])],
  };
}

/** Manages counted switches such as reactions, likes and votes. `read` may return more than the counts. */
export function useToggles<T extends ToggleCounts>(options: ToggleOptions<T>) {
  const { subject } = options;
  const { state, data, reload, withTaps, applyUpdate, change, dropTap, tap } = useTaps<T, boolean>({
    ...options,
    // Counts that are missing in the new data prove nothing.
    valueIn: ({ counts, mine }, key) => (mine.includes(key) ? true : key in counts ? false : undefined),
    withValue: withToggle,
    onStored(key, on, total) {
      const count = typeof total === 'number' ? total : undefined;
      DeviceSync.send({ about: subject, id: key, isOn: on, count });
      if (count !== undefined) change((loaded) => withToggle(loaded, key, on, count));
    },
  });
  const shown: ToggleCounts = withTaps(data ?? ({ counts: {}, mine: [] as string[] } as unknown as T));
  const isOn = (key: string) => shown.mine.includes(key);

  const onSyncedAction = useEffectEvent(({ about, id, isOn = false, count }: SyncedAction) => {
    if (about !== subject || !dropTap(id)) return;
    if (!change((loaded) => withToggle(loaded, id, isOn, count ?? loaded.counts[id]))) reload();
  });
  useEffect(() => DeviceSync.watch((action) => onSyncedAction(action)), []);

  return {
    /** True until the first response. After a failed request, the counts are zero. */
    isReading: state === 'loading' && !data,
    state,
    /** The complete result of `read`. */
    value: data,
    reload,
    applyUpdate,
    isOn,
    count: (key: string) => shown.counts[key] ?? 0,
    /** Returns whether the change was stored. */
    toggle: (key: string) => tap(key, !isOn(key), isOn(key)),
  };
}
