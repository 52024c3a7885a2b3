import { useEffect, useEffectEvent, useState } from 'react';
import { raiseUnsure, useOptimistic } from '../../core/hooks/useOptimistic';
import { soon } from '../../core/withTimeout';
import { ON_ITS_WAY_MS } from './news';
import { type Deed, OwnDevices } from './ownDevices';
import { useRead } from './useRead';

/** How many have switched each thing on, and which the viewer has. */
export interface Toggles {
  counts: Record<string, number>;
  mine: readonly string[];
}

interface Tap {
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
  unsure?: string;
}

const NONE: Toggles = { counts: {}, mine: [] };

/**
 * Things that people switch on and off and that are counted: reactions, likes, votes. A tap shows at once, no reading
 * undoes one that is still on its way, and one that could not be stored is taken back.
 */
export function useToggles<T extends Toggles>({
  subject,
  part,
  read,
  write,
  message,
  unsure,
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
  const [taps, setTaps] = useState<Record<string, Tap | undefined>>({});
  const change = useOptimistic();
  const { counts, mine }: Toggles = value ?? NONE;

  const place = (key: string) => `${subject} ${key}`;
  const isOn = (key: string) => {
    const tap = taps[place(key)];
    const isKnown = tap?.storedAt !== undefined && !!value && tap.storedAt < value.askedAt;
    return tap && !isKnown ? tap.on : mine.includes(key);
  };

  /** Counts that were told to everybody hold every tap that is stored by then. */
  const take = (make: (value: T) => T) => {
    const now = Date.now();
    const own = Object.entries(taps).flatMap(([at, tap]) =>
      tap && at.startsWith(`${subject} `) ? [{ key: at.slice(subject.length + 1), ...tap }] : [],
    );
    if (own.some(({ storedAt }) => storedAt === undefined || now - storedAt < ON_ITS_WAY_MS)) return false;
    return changeRead((known) => {
      const isOwn = new Set(known.mine);
      for (const { key, on, storedAt } of own) {
        if (storedAt! < known.askedAt) continue;
        if (on) isOwn.add(key);
        else isOwn.delete(key);
      }
      return { ...make(known), mine: [...isOwn], askedAt: now };
    });
  };

  const onDeed = useEffectEvent(({ about, id, isOn = false, count }: Deed) => {
    // What is on its way from here is the later word.
    if (about !== subject || (taps[place(id)] && taps[place(id)]?.storedAt === undefined)) return;
    setTaps((now) => ({ ...now, [place(id)]: undefined }));
    const isTaken = changeRead((known) => ({
      ...known,
      counts: count === undefined ? known.counts : { ...known.counts, [id]: count },
      mine: [...known.mine.filter((one) => one !== id), ...(isOn ? [id] : [])],
    }));
    if (!isTaken) reload();
  });
  useEffect(() => OwnDevices.watch((deed) => onDeed(deed)), []);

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
      const put = (tap?: Tap) => setTaps((now) => ({ ...now, [place(key)]: tap }));
      const isStored = await change({
        key,
        apply: () => put({ on }),
        async write() {
          let answer = await write(key, on);
          // Only the answer may have got lost. What isn't among those that are read says nothing.
          const known = answer === false && (await soon(read()));
          if (unsure && known === undefined) raiseUnsure(unsure);
          if (known && known.mine.includes(key) === on && (on || key in known.counts)) answer = true;
          const stored = answer !== false;
          const storedAt = Date.now();
          if (stored)
            OwnDevices.tell({
              about: subject,
              id: key,
              isOn: on,
              ...(typeof answer === 'number' && { count: answer }),
            });
          // A newer tap of the same thing may show something else by now.
          if (stored)
            setTaps((now) => (now[place(key)]?.on === on ? { ...now, [place(key)]: { on, storedAt } } : now));
          if (typeof answer === 'number')
            changeRead((known) => ({
              ...known,
              counts: { ...known.counts, [key]: answer },
              mine: [...known.mine.filter((one) => one !== key), ...(on ? [key] : [])],
            }));
          return stored;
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
