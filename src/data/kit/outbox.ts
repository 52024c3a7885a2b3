/* Outboxes send entries in order, once, also after a restart. `src/app/useOutboxes.ts` lists them all. */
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
import { createUnsentStore, type UnsentEntry } from './unsentStore';

interface OutboxOptions<T, R> {
  /** Prefix of the storage keys. Must never change. */
  name: string;
  /** Returns the queue of an entry. Each queue sends one entry at a time; by default there is only one. */
  queueOf?: (entry: UnsentEntry<T>) => string;
  /**
   * Returns the kind of the entry's file. The upload comes first, sets `entry.url`, and doesn't block other
   * entries.
   */
  media?: (entry: UnsentEntry<T>) => MediaKind;
  /**
   * Stores the entry under `entry.id` and returns the stored data. Throws a message for the user, or
   * `NO_CONNECTION`.
   */
  deliver: (entry: UnsentEntry<T>) => Promise<R>;
  /**
   * Called after a failure, because the entry may have been stored with its response lost. Returns the stored
   * data, null if there is none, undefined if unknown.
   */
  find: (entry: UnsentEntry<T>) => Promise<R | null | undefined>;
  /** Maximum age for automatic retries. Older entries need a manual retry. */
  holdsMs?: number;
  /** Called when an entry was rejected and needs the user's decision. */
  onRefused?: (entry: UnsentEntry<T>) => void;
}

/** Reason of entries that are retried automatically. */
export const NO_CONNECTION = 'No connection';
const MIN_RETRY_DELAY_MS = 5000;
const MAX_RETRY_DELAY_MS = 30_000;
/** Reason of entries that are too old for automatic retries. */
const EXPIRED = 'No connection at the time';
/**
 * Number of broken connections after which automatic retries stop, because each attempt may cost data. Then
 * the user decides.
 */
const MAX_CONNECTION_FAILURES = 4;
/** Minimum progress between two updates, because each one re-renders the list. */
const PROGRESS_STEP = 0.05;

let lastCreatedAt = 0;
/** Returns a unique, increasing timestamp, also within the same millisecond. */
function nextCreatedAt() {
  lastCreatedAt = Math.max(lastCreatedAt + 1, Date.now());
  return new Date(lastCreatedAt).toISOString();
}

/** Returns whether the entry is sent automatically. Rejected entries wait for the user. */
export const isAwaitingSend = ({ sending, reason }: UnsentEntry) =>
  sending === 'waiting' || reason === NO_CONNECTION;
const needsUpload = ({ localUri, url }: UnsentEntry) => !!localUri && !url;

export function createOutbox<T extends object, R = unknown>(kind: OutboxOptions<T, R>) {
  type Entry = UnsentEntry<T>;
  const unsent = createUnsentStore<T>(kind.name);
  const storedListeners = new Set<(stored: R, entry: Entry) => void>();
  let owner: string | null = null;
  let opening: Promise<unknown> = Promise.resolve();
  /** Queues with a running request. */
  const busy = new Set<string>();
  /** Running requests by entry ID. */
  const attempts = new Map<string, { end: Promise<unknown>; stop: AbortController }>();
  /** Number of broken connections by entry ID. */
  const failureCounts = new Map<string, number>();
  /** Entries that the user is withdrawing. */
  const withdrawnIds = new Set<string>();
  let retryTimer: ReturnType<typeof setTimeout> | undefined;
  let retryDelay = MIN_RETRY_DELAY_MS;
  let reconnectCount = 0;

  /** Uploads and messages use separate queues, so a slow upload doesn't block text messages. */
  const queueKeyOf = (entry: Entry) =>
    needsUpload(entry) ? `file:${kind.media?.(entry)}` : `entry:${kind.queueOf?.(entry) ?? ''}`;

  const isOld = ({ created_at, asked_at = created_at }: Entry) =>
    !!kind.holdsMs && Date.now() - Date.parse(asked_at) > kind.holdsMs;

  function arrived(entry: Entry, response: R) {
    failureCounts.delete(entry.id);
    retryDelay = MIN_RETRY_DELAY_MS;
    // Notify listeners before removing the entry, so that it never disappears from the screen.
    for (const listener of [...storedListeners]) listener(response, entry);
    if (unsent.current(entry)) unsent.drop(entry, true);
  }

  async function storeFile(entry: Entry, signal: AbortSignal) {
    const file = { ...entry.file, uri: entry.localUri! };
    const onProgress = (progress: number) => {
      const roundedProgress = Math.floor(progress / PROGRESS_STEP) * PROGRESS_STEP;
      if (unsent.current(entry)?.part !== roundedProgress) unsent.change(entry, { part: roundedProgress });
    };
    const onSize = (bytes: number) => {
      unsent.change(entry, { bytes, part: unsent.current(entry)?.part ?? 0 });
    };
    const { storeMedia } = await import('./storeMedia');
    const url = await storeMedia(kind.media!(entry), file, { signal, onProgress, onSize });
    const next = unsent.change(entry, { url });
    if (next) void work(queueKeyOf(next));
  }

  function mayHoldNext({ id }: Entry, error: unknown, since: number) {
    const times = (failureCounts.get(id) ?? 0) + 1;
    const mayHold =
      times < MAX_CONNECTION_FAILURES && (messageOf(error).endsWith(NETWORK_ERROR) || hasFailedSince(since));
    if (mayHold) failureCounts.set(id, times);
    else failureCounts.delete(id);
    return mayHold;
  }

  /** Uploads the file or sends the entry. Returns the reason if that fails. */
  async function advance(entry: Entry, signal: AbortSignal): Promise<string | undefined> {
    const isSame = createSessionGuard();
    const since = Date.now();
    try {
      if (isOld(entry)) throw new Error(EXPIRED);
      if (needsUpload(entry)) return void (await storeFile(entry, signal));
      const response = await kind.deliver(entry);
      if (isSame()) arrived(entry, response);
    } catch (error) {
      if (signal.aborted || messageOf(error) === NO_CONNECTION) return NO_CONNECTION;
      const storedEntry = await kind.find(entry).catch(() => undefined);
      if (storedEntry === undefined) return NO_CONNECTION;
      // An uploaded file alone isn't a stored entry.
      if (storedEntry === null || needsUpload(entry))
        return mayHoldNext(entry, error, since) ? NO_CONNECTION : (refusalText(error) ?? messageOf(error));
      if (isSame()) arrived(entry, storedEntry);
    }
  }

  async function attempt(entry: Entry) {
    const here = await currentUserId();
    if (!here) return NO_CONNECTION;
    // Another user has signed in. The entry stays on the device for its owner.
    if (here !== entry.userId || (await unsent.isGone(entry))) return void unsent.hide(entry);
    if (!unsent.current(entry) || withdrawnIds.has(entry.id)) return;
    const stop = new AbortController();
    const end = advance(entry, stop.signal);
    attempts.set(entry.id, { end, stop });
    return end;
  }

  /** Sends the entries of a queue one after the other. Without a connection, all of them wait. */
  async function work(queue: string) {
    if (busy.has(queue)) return;
    busy.add(queue);
    const isSame = createSessionGuard();
    const next = () =>
      unsent
        .all()
        .find((item) => isAwaitingSend(item) && !withdrawnIds.has(item.id) && queueKeyOf(item) === queue);
    for (let entry = next(); entry; entry = next()) {
      const before = reconnectCount;
      const reason = await attempt(entry);
      if (!isSame()) return;
      attempts.delete(entry.id);
      // The connection returned during the attempt, so retry at once.
      if (reason && before !== reconnectCount) continue;
      if (reason === NO_CONNECTION && unsent.current(entry)) {
        pauseQueue(queue);
        break;
      }
      const refused = reason && unsent.change(entry, { sending: 'failed', reason });
      if (refused) kind.onRefused?.(refused);
    }
    busy.delete(queue);
  }

  function pauseQueue(queue: string) {
    for (const item of unsent.all())
      if (item.sending === 'waiting' && queueKeyOf(item) === queue)
        unsent.change(item, { sending: 'failed', reason: NO_CONNECTION });
    retryTimer ??= setTimeout(retryAll, retryDelay);
  }
  function retryAll() {
    endPause();
    retryDelay = Math.min(2 * retryDelay, MAX_RETRY_DELAY_MS);
    for (const queue of new Set(unsent.all().filter(isAwaitingSend).map(queueKeyOf))) void work(queue);
  }
  function endPause() {
    clearTimeout(retryTimer);
    retryTimer = undefined;
  }

  function resend(entries: readonly Entry[], asked?: { asked_at: string }) {
    for (const entry of entries) unsent.change(entry, { sending: 'waiting', reason: undefined, ...asked });
    for (const queue of new Set(entries.map(queueKeyOf))) void work(queue);
  }
  onReconnect(() => {
    reconnectCount++;
    endPause();
    retryDelay = MIN_RETRY_DELAY_MS;
    resend(unsent.all().filter(({ reason }) => reason === NO_CONNECTION));
  });

  onSignOut(() => {
    owner = null;
    endPause();
    for (const { stop } of attempts.values()) stop.abort();
    attempts.clear();
    failureCounts.clear();
    busy.clear();
  });

  async function restoreUnsent(userId: string) {
    const isSame = createSessionGuard();
    const earlier = await unsent.read(userId);
    if (!isSame() || !earlier.length || (await currentUserId()) !== userId) return;
    unsent.restore(earlier);
    resend(unsent.all().filter(isAwaitingSend));
  }

  /** Resumes the user's entries that are stored on the device, once per session. */
  function open(userId: string) {
    if (owner === userId) return;
    owner = userId;
    opening = restoreUnsent(userId);
  }

  async function outcome(entry: Entry) {
    await attempts.get(entry.id)?.end;
    return kind.find(entry).catch(() => undefined);
  }

  /** Removes an entry without checking whether it has arrived. */
  function drop(id: string) {
    const entry = unsent.byId(id);
    if (!entry) return;
    attempts.get(id)?.stop.abort();
    unsent.drop(entry);
  }

  return {
    all: unsent.all,
    watch: unsent.watch,
    open,
    drop,

    /** Adds an entry to the list at once. It replaces an entry with the same ID. */
    post(userId: string, fields: T & { id?: string }, pickedFile?: PickedFile): Entry {
      open(userId);
      if (fields.id) drop(fields.id);
      const { uri: localUri, ...file } = pickedFile ?? {};
      const entry: Entry = {
        id: newId(),
        ...fields,
        userId,
        created_at: nextCreatedAt(),
        sending: 'waiting',
        ...(pickedFile && { localUri, file }),
      };
      void unsent.add(entry);
      // Entries of the previous app run are sent first.
      void opening.then(() => unsent.current(entry) && work(queueKeyOf(entry)));
      return entry;
    },

    /**
     * Stores a copy of an entry that the caller sends itself. The outbox sends it after a restart unless the
     * returned function was called.
     */
    setAside(userId: string, fields: T & { id: string }) {
      return unsent.setAside({ ...fields, userId, created_at: nextCreatedAt(), sending: 'waiting' });
    },

    /** Retries an entry, and with it all others of its queue that wait for a connection. */
    retry(id: string) {
      const entry = unsent.byId(id);
      if (entry?.sending !== 'failed' || entry.isLost) return;
      const waitsWithEntry = (item: Entry) =>
        item.reason === NO_CONNECTION && queueKeyOf(item) === queueKeyOf(entry);
      resend(entry.reason === NO_CONNECTION ? unsent.all().filter(waitsWithEntry) : [entry], {
        asked_at: new Date().toISOString(),
      });
    },

    /** Withdraws an entry and returns it; undefined if it was stored after all. */
    async withdraw(id: string): Promise<Entry | undefined> {
      const asked = unsent.byId(id);
      if (!asked) return;
      withdrawnIds.add(id);
      // An uploaded file alone isn't a stored entry.
      const response = needsUpload(asked) ? null : await outcome(asked);
      withdrawnIds.delete(id);
      const entry = unsent.current(asked);
      if (!entry) return;
      if (response) return void arrived(entry, response);
      drop(id);
      return entry;
    },

    /**
     * Calls the listener for each stored entry before it leaves the list. Returns an unsubscribe function.
     */
    onStored(listener: (stored: R, entry: Entry) => void) {
      storedListeners.add(listener);
      return () => void storedListeners.delete(listener);
    },
  };
}

/**
 * Returns the user's entries that aren't stored yet, in order of creation, including those of earlier app
 * runs.
 */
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
