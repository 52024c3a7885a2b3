/*
 * What leaves later: in order, once, also after the app has ended. A kind stands in a file of its own:
 *   export const lines = createOutbox<Line, Stored>({ name: 'room', line: ({ room_id }) => room_id, deliver, find });
 * `lines.post(userId, fields, file?)` shows and keeps an entry at once and sends it behind; `useUnsent(lines, userId)`
 * answers what is not stored yet, each with `sending`, `reason` and `part`; buttons call `retry(id)` and `take(id)`.
 * What waits when the app ends goes out at its next start: the kind's name also stands in `src/app/useOutboxes.ts`.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { hasFailedSince } from '../../core/backend/backendClient';
import { currentUserId } from '../../core/backend/currentUser';
import { NETWORK_ERROR } from '../../core/backend/networkError';
import { refusalText } from '../../core/backend/requests';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import { newId } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { onReconnect } from '../../device/network/connection';
import type { MediaKind, PickedFile } from './storeMedia';
import { createUnsentStore, type Unsent } from './unsentStore';

interface OutboxOptions<T, R> {
  /** Names the entries on the device, and never changes. */
  name: string;
  /** What goes one after the other; without it, all of the kind. */
  queueOf?: (entry: Unsent<T>) => string;
  /** What the file of an entry is: it is stored first, is `entry.url` then, and holds up no other entry. */
  media?: (entry: Unsent<T>) => MediaKind;
  /** Stores it under `entry.id` and answers what is stored; raises words for the user, or `NO_CONNECTION`. */
  deliver: (entry: Unsent<T>) => Promise<R>;
  /** After a failure, which may have cost the answer alone: what is stored, null if nothing, undefined if nobody could say. */
  find: (entry: Unsent<T>) => Promise<R | null | undefined>;
  /** So long it goes out by itself; what is older was meant for then, and waits for the user. */
  holdsMs?: number;
  /** It waits for the user now, with its reason. */
  onRefused?: (entry: Unsent<T>) => void;
}

/** What waits for this reason alone goes out by itself. */
export const NO_CONNECTION = 'No connection';
const MIN_RETRY_DELAY_MS = 5000;
const MAX_RETRY_DELAY_MS = 30_000;
/** Of what nobody expects any more. */
const EXPIRED = 'No connection at the time';
/** A line that broke under a try may hold the next time. Each may cost data: after so many it waits for the user. */
const MAX_CONNECTION_FAILURES = 4;
/** A file tells how far it is in steps of this size: each draws a list anew. */
const PROGRESS_STEP = 0.05;

let lastCreatedAt = 0;
/** Later than all before, also within a moment. */
function nextCreatedAt() {
  lastCreatedAt = Math.max(lastCreatedAt + 1, Date.now());
  return new Date(lastCreatedAt).toISOString();
}

/** On its way, or waiting for a connection; one that was refused waits for the person. */
export const isAwaitingSend = ({ sending, reason }: Unsent) =>
  sending === 'waiting' || reason === NO_CONNECTION;
const needsUpload = ({ localUri, url }: Unsent) => !!localUri && !url;

export function createOutbox<T extends object, R = unknown>(kind: OutboxOptions<T, R>) {
  type Entry = Unsent<T>;
  const unsent = createUnsentStore<T>(kind.name);
  const storedListeners = new Set<(stored: R, entry: Entry) => void>();
  let owner: string | null = null;
  let opening: Promise<unknown> = Promise.resolve();
  /** Lines in which something is on its way. */
  const busy = new Set<string>();
  /** What is on its way, by entry. */
  const tries = new Map<string, { end: Promise<unknown>; stop: AbortController }>();
  /** How often a line broke, by entry. */
  const breaks = new Map<string, number>();
  /** What somebody is taking back. */
  const leaving = new Set<string>();
  let later: ReturnType<typeof setTimeout> | undefined;
  let pause = MIN_RETRY_DELAY_MS;
  /** How often the connection has come back. */
  let returns = 0;

  /** Files wait for files, entries for entries. */
  const lineOf = (entry: Entry) =>
    needsUpload(entry) ? `file:${kind.media?.(entry)}` : `entry:${kind.queueOf?.(entry) ?? ''}`;

  const isOld = ({ created_at, asked_at = created_at }: Entry) =>
    !!kind.holdsMs && Date.now() - Date.parse(asked_at) > kind.holdsMs;

  function arrived(entry: Entry, stored: R) {
    breaks.delete(entry.id);
    pause = MIN_RETRY_DELAY_MS;
    // Shown as stored first: it never leaves the screen in between.
    for (const listener of [...storedListeners]) listener(stored, entry);
    if (unsent.current(entry)) unsent.drop(entry, true);
  }

  async function storeFile(entry: Entry, signal: AbortSignal) {
    const file = { ...entry.file, uri: entry.localUri! };
    const onProgress = (progress: number) => {
      const part = Math.floor(progress / PROGRESS_STEP) * PROGRESS_STEP;
      if (unsent.current(entry)?.part !== part) unsent.change(entry, { part });
    };
    const onSize = (bytes: number) => {
      unsent.change(entry, { bytes, part: unsent.current(entry)?.part ?? 0 });
    };
    const { storeMedia } = await import('./storeMedia');
    const url = await storeMedia(kind.media!(entry), file, { signal, onProgress, onSize });
    const next = unsent.change(entry, { url });
    if (next) void work(lineOf(next));
  }

  function mayHoldNext({ id }: Entry, error: unknown, since: number) {
    const times = (breaks.get(id) ?? 0) + 1;
    const mayHold =
      times < MAX_CONNECTION_FAILURES && (messageOf(error).endsWith(NETWORK_ERROR) || hasFailedSince(since));
    if (mayHold) breaks.set(id, times);
    else breaks.delete(id);
    return mayHold;
  }

  /** Takes an entry one step further; answers why it could not. */
  async function advance(entry: Entry, signal: AbortSignal): Promise<string | undefined> {
    const isSame = createSessionGuard();
    const since = Date.now();
    try {
      if (isOld(entry)) throw new Error(EXPIRED);
      if (needsUpload(entry)) return void (await storeFile(entry, signal));
      const stored = await kind.deliver(entry);
      if (isSame()) arrived(entry, stored);
    } catch (error) {
      if (signal.aborted || messageOf(error) === NO_CONNECTION) return NO_CONNECTION;
      const storedEntry = await kind.find(entry).catch(() => undefined);
      if (storedEntry === undefined) return NO_CONNECTION;
      // A file alone is nothing yet, whatever is stored.
      if (storedEntry === null || needsUpload(entry))
        return mayHoldNext(entry, error, since) ? NO_CONNECTION : (refusalText(error) ?? messageOf(error));
      if (isSame()) arrived(entry, storedEntry);
    }
  }

  async function attempt(entry: Entry) {
    const here = await currentUserId();
    if (!here) return NO_CONNECTION;
    // Somebody else is here by now: it waits on the device for its own person.
    if (here !== entry.userId || (await unsent.isGone(entry))) return void unsent.hide(entry);
    if (!unsent.current(entry) || leaving.has(entry.id)) return;
    const stop = new AbortController();
    const end = advance(entry, stop.signal);
    tries.set(entry.id, { end, stop });
    return end;
  }

  /** One after the other, as they were written: without a connection all of them wait. */
  async function work(queue: string) {
    if (busy.has(queue)) return;
    busy.add(queue);
    const isSame = createSessionGuard();
    const next = () =>
      unsent.all().find((one) => isAwaitingSend(one) && !leaving.has(one.id) && lineOf(one) === queue);
    for (let entry = next(); entry; entry = next()) {
      const before = returns;
      const reason = await attempt(entry);
      if (!isSame()) return;
      tries.delete(entry.id);
      // What failed while the connection came back may hold now.
      if (reason && before !== returns) continue;
      if (reason === NO_CONNECTION && unsent.current(entry)) {
        hold(queue);
        break;
      }
      const refused = reason && unsent.change(entry, { sending: 'failed', reason });
      if (refused) kind.onRefused?.(refused);
    }
    busy.delete(queue);
  }

  function hold(queue: string) {
    for (const one of unsent.all())
      if (one.sending === 'waiting' && lineOf(one) === queue)
        unsent.change(one, { sending: 'failed', reason: NO_CONNECTION });
    later ??= setTimeout(goOn, pause);
  }
  function goOn() {
    endPause();
    pause = Math.min(2 * pause, MAX_RETRY_DELAY_MS);
    for (const queue of new Set(unsent.all().filter(isAwaitingSend).map(lineOf))) void work(queue);
  }
  function endPause() {
    clearTimeout(later);
    later = undefined;
  }

  function resend(entries: readonly Entry[], asked?: { asked_at: string }) {
    for (const entry of entries) unsent.change(entry, { sending: 'waiting', reason: undefined, ...asked });
    for (const queue of new Set(entries.map(lineOf))) void work(queue);
  }
  onReconnect(() => {
    returns++;
    endPause();
    pause = MIN_RETRY_DELAY_MS;
    resend(unsent.all().filter(({ reason }) => reason === NO_CONNECTION));
  });

  onSignOut(() => {
    owner = null;
    endPause();
    for (const { stop } of tries.values()) stop.abort();
    tries.clear();
    breaks.clear();
    busy.clear();
  });

  async function readKept(userId: string) {
    const isSame = createSessionGuard();
    const earlier = await unsent.read(userId);
    if (!isSame() || !earlier.length || (await currentUserId()) !== userId) return;
    unsent.restore(earlier);
    resend(unsent.all().filter(isAwaitingSend));
  }

  /** Goes on with what waits on this device for the person, once. */
  function open(userId: string) {
    if (owner === userId) return;
    owner = userId;
    opening = readKept(userId);
  }

  async function outcome(entry: Entry) {
    await tries.get(entry.id)?.end;
    return kind.find(entry).catch(() => undefined);
  }

  /** Given up at once; whether it has arrived is not asked. */
  function drop(id: string) {
    const entry = unsent.byId(id);
    if (!entry) return;
    tries.get(id)?.stop.abort();
    unsent.drop(entry);
  }

  return {
    all: unsent.all,
    watch: unsent.watch,
    open,
    drop,

    /** Stands in the list at once. Under the id of another entry it takes its place. */
    post(userId: string, fields: T & { id?: string }, picked?: PickedFile): Entry {
      open(userId);
      if (fields.id) drop(fields.id);
      const { uri: localUri, ...file } = picked ?? {};
      const entry: Entry = {
        id: newId(),
        ...fields,
        userId,
        created_at: nextCreatedAt(),
        sending: 'waiting',
        ...(picked && { localUri, file }),
      };
      void unsent.add(entry);
      // What was written before the app's end comes first.
      void opening.then(() => unsent.current(entry) && work(lineOf(entry)));
      return entry;
    },

    /** For what its caller sends: it leaves from here if the app ends before the answered function was called. */
    setAside(userId: string, fields: T & { id: string }) {
      return unsent.setAside({ ...fields, userId, created_at: nextCreatedAt(), sending: 'waiting' });
    },

    /** With it goes whatever waits in its line for the same connection. */
    retry(id: string) {
      const entry = unsent.byId(id);
      if (entry?.sending !== 'failed' || entry.isLost) return;
      const waitsToo = (one: Entry) => one.reason === NO_CONNECTION && lineOf(one) === lineOf(entry);
      resend(entry.reason === NO_CONNECTION ? unsent.all().filter(waitsToo) : [entry], {
        asked_at: new Date().toISOString(),
      });
    },

    /** Answers what is given up; nothing when it arrived after all. */
    async take(id: string): Promise<Entry | undefined> {
      const asked = unsent.byId(id);
      if (!asked) return;
      leaving.add(id);
      // A file alone is nothing yet.
      const stored = needsUpload(asked) ? null : await outcome(asked);
      leaving.delete(id);
      const entry = unsent.current(asked);
      if (!entry) return;
      if (stored) return void arrived(entry, stored);
      drop(id);
      return entry;
    },

    /** Tells each entry that is stored from here, before it leaves the list; answers its own end. */
    onStored(listener: (stored: R, entry: Entry) => void) {
      storedListeners.add(listener);
      return () => void storedListeners.delete(listener);
    },
  };
}

/** What is not stored yet, in the order of writing; also what an earlier run of the app has left. */
export function useUnsentEntries<T extends object>(
  outbox: Pick<ReturnType<typeof createOutbox<T>>, 'open' | 'watch' | 'all'>,
  userId: string | null | undefined,
) {
  useEffect(() => {
    if (userId) outbox.open(userId);
  }, [outbox, userId]);
  const entries = useSyncExternalStore(outbox.watch, outbox.all, outbox.all);
  return entries.filter((entry) => entry.userId === userId);
}
