import { useEffect, useEffectEvent, useState } from 'react';
import { throwUnconfirmed, useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { withSoftTimeout } from '../../core/withTimeout';
import { BROADCAST_DELAY_MS } from './broadcasts';
import { DeviceSync, type SyncedAction } from './deviceSync';
import { useRead } from './useRead';

/** Number of users for each switch, and the viewer's own ones. */
export interface ToggleCounts {
  counts: Record<string, number>;
  mine: readonly string[];
}

interface PendingToggle {
  on: boolean;
  /** Time of the response. Data requested later includes the tap. */
  storedAt?: number;
}

interface ToggleOptions<T> {
  /** Identifies the data and its user. Changing it resets the state. */
  subject: string;
  /** See `useRead`. */
  refetchKey?: string;
  /** May return more than the counts, such as the items themselves. */
  read: () => Promise<T | undefined>;
  /**
   * Returns whether the change was stored, or the new total, which may include changes from another device.
   */
  write: (key: string, on: boolean) => Promise<boolean | number>;
  /** Toast text for a tap that wasn't stored. */
  message?: string;
  /** Toast text if it is unknown whether the tap was stored. See `showUnconfirmedToast`. */
  unconfirmedMessage?: string;
}

const NO_TOGGLES: ToggleCounts = { counts: {}, mine: [] };

/**
 * Manages counted switches such as reactions, likes and votes. A tap is shown at once, survives refetches
 * while it is being stored, and is reverted if that fails.
 */
export function useToggles<T extends ToggleCounts>({
  subject,
  refetchKey,
  read,
  write,
  message,
  unconfirmedMessage,
}: ToggleOptions<T>) {
  const {
    state,
    value,
    reload,
    change: changeRead,
  } = useRead(
    subject,
    async () => {
      const askedAt = Date.now();
      const response = await read();
      return response && { ...response, askedAt };
    },
    refetchKey,
  );
  const [taps, setTaps] = useState<Record<string, PendingToggle | undefined>>({});
  const change = useOptimisticWrite();
  const { counts, mine }: ToggleCounts = value ?? NO_TOGGLES;

  const tapKey = (key: string) => `${subject} ${key}`;
  const isOn = (key: string) => {
    const tap = taps[tapKey(key)];
    const isKnown = tap?.storedAt !== undefined && !!value && tap.storedAt < value.askedAt;
    return tap && !isKnown ? tap.on : mine.includes(key);
  };

  /** Broadcast counts include every tap that was stored before them. */
  const applyUpdate = (make: (value: T) => T) => {
    const now = Date.now();
    const ownTaps = Object.entries(taps).flatMap(([at, tap]) =>
      tap && at.startsWith(`${subject} `) ? [{ key: at.slice(subject.length + 1), ...tap }] : [],
    );
    if (ownTaps.some(({ storedAt }) => storedAt === undefined || now - storedAt < BROADCAST_DELAY_MS))
      return false;
    return changeRead((loaded) => {
      const isOwn = new Set(loaded.mine);
      for (const { key, on, storedAt } of ownTaps) {
        if (storedAt! < loaded.askedAt) continue;
        if (on) isOwn.add(key);
        else isOwn.delete(key);
      }
      return { ...make(loaded), mine: [...isOwn], askedAt: now };
    });
  };

  const onSyncedAction = useEffectEvent(({ about, id, isOn = false, count }: SyncedAction) => {
    // A pending tap on this device is newer than the received change.
    if (about !== subject || (taps[tapKey(id)] && taps[tapKey(id)]?.storedAt === undefined)) return;
    setTaps((now) => ({ ...now, [tapKey(id)]: undefined }));
    const isApplied = changeRead((loaded) => ({
      ...loaded,
      counts: count === undefined ? loaded.counts : { ...loaded.counts, [id]: count },
      mine: [...loaded.mine.filter((otherKey) => otherKey !== id), ...(isOn ? [id] : [])],
    }));
    if (!isApplied) reload();
  });
  useEffect(() => DeviceSync.watch((action) => onSyncedAction(action)), []);

  return {
    /** True until the first response. After a failed request, the counts are zero. */
    isReading: state === 'loading' && !value,
    state,
    /** The complete result of `read`. */
    value,
    reload,
    /**
     * Applies broadcast counts. Returns false if it is unclear whether they include the viewer's own taps;
     * call `reload` in this case.
     */
    applyUpdate,
    isOn,
    count: (key: string) => Math.max(0, (counts[key] ?? 0) + Number(isOn(key)) - Number(mine.includes(key))),
    /** Returns whether the change was stored. */
    async toggle(key: string) {
      const on = !isOn(key);
      const tappedAt = Date.now();
      const setTap = (tap?: PendingToggle) => setTaps((now) => ({ ...now, [tapKey(key)]: tap }));
      const isStored = await change({
        key,
        apply: () => setTap({ on }),
        async write() {
          let response = await write(key, on);
          // The write may have succeeded with its response lost. Items that are missing in the new counts
          // prove nothing.
          const loaded = response === false && (await withSoftTimeout(read()));
          if (unconfirmedMessage && loaded === undefined) throwUnconfirmed(unconfirmedMessage);
          if (loaded && loaded.mine.includes(key) === on && (on || key in loaded.counts)) response = true;
          const isStored = response !== false;
          const storedAt = Date.now();
          if (isStored)
            DeviceSync.send({
              about: subject,
              id: key,
              isOn: on,
              ...(typeof response === 'number' && { count: response }),
            });
          // The user may have tapped the same switch again meanwhile.
          if (isStored)
            setTaps((now) =>
              now[tapKey(key)]?.on === on ? { ...now, [tapKey(key)]: { on, storedAt } } : now,
            );
          if (typeof response === 'number')
            changeRead((loaded) => ({
              ...loaded,
              counts: { ...loaded.counts, [key]: response },
              mine: [...loaded.mine.filter((otherKey) => otherKey !== key), ...(on ? [key] : [])],
            }));
          return isStored;
        },
        undo: () => setTap({ on: !on, storedAt: tappedAt }),
        message,
      });
      // The tap may have been stored after all, so read it again.
      if (!isStored) reload();
      return isStored;
    },
  };
}
