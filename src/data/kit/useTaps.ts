import { useState } from 'react';
import type { WriteResult } from '../../core/backend/requests';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { withSoftTimeout } from '../../core/withTimeout';
import { BROADCAST_DELAY_MS } from './broadcasts';
import { useRead } from './useRead';

interface Tap<V> {
  value: V;
  /** Time of the response. Data requested later includes the tap. */
  storedAt?: number;
}

export interface TapOptions<T, V> {
  /** Identifies the data and its user. Changing it resets the state. */
  subject: string;
  /** See `useRead`. */
  refetchKey?: string;
  read: () => Promise<T | undefined>;
  /** Returns the viewer's value for a key; undefined if the key is unknown. */
  valueIn: (data: T, key: string) => V | undefined;
  /** Returns the data with another value, and with counts that include it. */
  withValue: (data: T, key: string, value: V) => T;
  write: (key: string, value: V) => Promise<WriteResult<unknown>>;
  /** Called with the data of the response, if there was one. */
  onStored?: (key: string, value: V, data: unknown) => void;
  /** Toast text for a tap that wasn't stored. */
  message?: string;
  /** Toast text if it is unknown whether the tap was stored. See `showUnconfirmedToast`. */
  unconfirmedMessage?: string;
}

/**
 * Manages counted data that the viewer changes by taps: see `useToggles` and `useChoices`. A tap is shown at
 * once, survives refetches while it is being stored, and is reverted if that fails.
 */
export function useTaps<T extends object, V>({
  valueIn,
  withValue,
  write,
  onStored,
  message,
  unconfirmedMessage,
  ...options
}: TapOptions<T, V>) {
  const { subject, read, refetchKey } = options;
  const loaded = useRead<{ data: T; askedAt: number }>(
    subject,
    async () => {
      const askedAt = Date.now();
      const data = await read();
      return data && { data, askedAt };
    },
    refetchKey,
  );
  const [taps, setTaps] = useState<Record<string, Tap<V> | undefined>>({});
  const change = useOptimisticWrite();
  const tapKey = (key: string) => `${subject} ${key}`;
  const setTap = (key: string, tap?: Tap<V>) => setTaps((now) => ({ ...now, [tapKey(key)]: tap }));

  /** Applies the taps that the data doesn't include yet. */
  const withTaps = (data: T, askedAt: number) =>
    Object.entries(taps).reduce((all, [at, tap]) => {
      const isNewer = tap && at.startsWith(`${subject} `) && !(tap.storedAt! < askedAt);
      return isNewer ? withValue(all, at.slice(subject.length + 1), tap.value) : all;
    }, data);

  return {
    state: loaded.state,
    reload: loaded.reload,
    /** The result of `read`. */
    data: loaded.value?.data,
    /** Returns data with the viewer's latest taps. */
    withTaps: (data: T) => withTaps(data, loaded.value?.askedAt ?? 0),
    /** Applies an update to the loaded data. Returns false if nothing is loaded. */
    change: (make: (data: T) => T) => loaded.change(({ data, askedAt }) => ({ data: make(data), askedAt })),
    /** Drops a tap that another device has replaced. Returns false if it is still being stored here. */
    dropTap(key: string) {
      const tap = taps[tapKey(key)];
      if (tap && tap.storedAt === undefined) return false;
      setTap(key);
      return true;
    },
    /**
     * Applies broadcast data. Returns false if it is unclear whether it includes the viewer's own taps; call
     * `reload` in this case.
     */
    applyUpdate(make: (data: T) => T) {
      const now = Date.now();
      const isUnsure = Object.entries(taps).some(
        ([at, tap]) =>
          tap &&
          at.startsWith(`${subject} `) &&
          (tap.storedAt === undefined || now - tap.storedAt < BROADCAST_DELAY_MS),
      );
      return (
        !isUnsure &&
        loaded.change(({ data, askedAt }) => ({ data: make(withTaps(data, askedAt)), askedAt: now }))
      );
    },
    /** Stores a new value. Returns whether it was stored. */
    async tap(key: string, value: V, before: V) {
      const tappedAt = Date.now();
      const isStored = await change({
        key: tapKey(key),
        apply: () => setTap(key, { value }),
        async write() {
          const result = await write(key, value);
          // The write may have succeeded with its response lost.
          const now = result.isStored === undefined ? await withSoftTimeout(read()) : undefined;
          if (now) result.isStored = valueIn(now, key) === value;
          const storedAt = Date.now();
          // The user may have tapped again meanwhile.
          if (result.isStored) {
            setTaps((now) =>
              now[tapKey(key)]?.value === value ? { ...now, [tapKey(key)]: { value, storedAt } } : now,
            );
            onStored?.(key, value, result.data);
          }
          return result;
        },
        undo: () => setTap(key, { value: before, storedAt: tappedAt }),
        message,
        unconfirmedMessage,
      });
      // The tap may have been stored after all, so read it again.
      if (!isStored) loaded.reload();
      return isStored;
    },
  };
}
