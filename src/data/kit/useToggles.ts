import { useEffect, useEffectEvent, useState } from 'react';
import { throwUnconfirmed, useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { withSoftTimeout } from '../../core/withTimeout';
import { BROADCAST_DELAY_MS } from './broadcasts';
import { DeviceSync, type SyncedAction } from './deviceSync';
import { useRead } from './useRead';

/** How many have switched each thing on, and which the viewer has. */
export interface ToggleCounts {
  counts: Record<string, number>;
  mine: readonly string[];
}

interface PendingToggle {
  on: boolean;
  /** When it was stored: whatever was read later knows of it. */
  storedAt?: number;
}

interface ToggleOptions<T> {
  /** Whose, and of what; another one begins anew. */
  subject: string;
  /** See `useRead`. */
  part?: string;
  /** May bring more than the counts: the things themselves. */
  read: () => Promise<T | undefined>;
  /** Whether it is stored, or how many have it on by now: it may have been on already, from another device. */
  write: (key: string, on: boolean) => Promise<boolean | number>;
  /** What the user is told when a tap could not be stored. */
  message?: string;
  /** The same where nobody can say whether it was: see `tellUnsure`. */
  unconfirmedMessage?: string;
}

const NO_TOGGLES: ToggleCounts = { counts: {}, mine: [] };

/**
 * Things that people switch on and off and that are counted: reactions, likes, votes. A tap shows at once, no reading
 * undoes one that is still on its way, and one that could not be stored is taken back.
 */
export function useToggles<T extends ToggleCounts>({
  subject,
  part,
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
      const answer = await read();
      return answer && { ...answer, askedAt };
    },
    part,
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

  /** Counts that were told to everybody hold every tap that is stored by then. */
  const take = (make: (value: T) => T) => {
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

  const onDeed = useEffectEvent(({ about, id, isOn = false, count }: SyncedAction) => {
    // What is on its way from here is the later word.
    if (about !== subject || (taps[tapKey(id)] && taps[tapKey(id)]?.storedAt === undefined)) return;
    setTaps((now) => ({ ...now, [tapKey(id)]: undefined }));
    const isTaken = changeRead((loaded) => ({
      ...loaded,
      counts: count === undefined ? loaded.counts : { ...loaded.counts, [id]: count },
      mine: [...loaded.mine.filter((otherKey) => otherKey !== id), ...(isOn ? [id] : [])],
    }));
    if (!isTaken) reload();
  });
  useEffect(() => DeviceSync.watch((action) => onDeed(action)), []);

  return {
    /** Nothing is known yet; what failed counts as read, and says zero. */
    isReading: state === 'loading' && !value,
    state,
    /** What was read along with the counts. */
    value,
    reload,
    /** Takes over what was told of the counts; false where only reading tells whether the viewer's own are among them. */
    take,
    isOn,
    count: (key: string) => Math.max(0, (counts[key] ?? 0) + Number(isOn(key)) - Number(mine.includes(key))),
    /** Answers whether it is stored. */
    async toggle(key: string) {
      const on = !isOn(key);
      const tappedAt = Date.now();
      const put = (tap?: PendingToggle) => setTaps((now) => ({ ...now, [tapKey(key)]: tap }));
      const isStored = await change({
        key,
        apply: () => put({ on }),
        async write() {
          let answer = await write(key, on);
          // Only the answer may have got lost. What isn't among those that are read says nothing.
          const loaded = answer === false && (await withSoftTimeout(read()));
          if (unconfirmedMessage && loaded === undefined) throwUnconfirmed(unconfirmedMessage);
          if (loaded && loaded.mine.includes(key) === on && (on || key in loaded.counts)) answer = true;
          const isStored = answer !== false;
          const storedAt = Date.now();
          if (isStored)
            DeviceSync.tell({
              about: subject,
              id: key,
              isOn: on,
              ...(typeof answer === 'number' && { count: answer }),
            });
          // A newer tap of the same thing may show something else by now.
          if (isStored)
            setTaps((now) =>
              now[tapKey(key)]?.on === on ? { ...now, [tapKey(key)]: { on, storedAt } } : now,
            );
          if (typeof answer === 'number')
            changeRead((loaded) => ({
              ...loaded,
              counts: { ...loaded.counts, [key]: answer },
              mine: [...loaded.mine.filter((otherKey) => otherKey !== key), ...(on ? [key] : [])],
            }));
          return isStored;
        },
        undo: () => put({ on: !on, storedAt: tappedAt }),
        message,
      });
      // It may show as stored once anything can be read.
      if (!isStored) reload();
      return isStored;
    },
  };
}
