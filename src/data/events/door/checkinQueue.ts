import { createTaskQueue } from '../../../core/createTaskQueue';
import { storage } from '../../../core/store/storage';
import { DAY_MS } from '../../../core/time/time';

const QUEUE_KEY = 'zuzez_pending_checkins_v1';
const MAX_ENTRIES = 50;

export interface Coords {
  lat?: number | null;
  lon?: number | null;
}

export interface TouchDownOptions {
  /** Time at which the user is no longer shown at the event. */
  expiresAt?: string | null;
  identityMode?: string | null;
}

export interface PendingCheckin extends TouchDownOptions {
  eventId: string;
  userId: string;
  coords: Coords | null;
  /** Time of the tap, in milliseconds. */
  queuedAt: number;
  /** True if the entry removes a Touch Down instead of adding one. */
  isTakenBack?: boolean;
}

type QueueStorage = Pick<typeof storage, 'getJson' | 'setJson'>;

/** Runs changes of the queue one after the other, so that none overwrites another. */
const runInQueue = createTaskQueue();

export async function readCheckinQueue(store: QueueStorage | null | undefined): Promise<PendingCheckin[]> {
  const entries = await store?.getJson<PendingCheckin[]>(QUEUE_KEY);
  return Array.isArray(entries) ? entries : [];
}

const isEntryOf = (eventId: string, userId: string) => (entry: PendingCheckin) =>
  entry.eventId === eventId && entry.userId === userId;

/** Returns the queued changes by event ID, newest last: true for a Touch Down, false for a removal. */
export async function readPendingCheckins(userId: string): Promise<ReadonlyMap<string, boolean>> {
  const entries = await readCheckinQueue(storage);
  return new Map(
    entries.flatMap((entry) => (entry.userId === userId ? [[entry.eventId, !entry.isTakenBack]] : [])),
  );
}

export const enqueueCheckin = (
  store: QueueStorage | null | undefined,
  entry: Omit<PendingCheckin, 'queuedAt' | 'coords'> & Partial<PendingCheckin>,
): Promise<boolean> =>
  runInQueue(async () => {
    if (!store || !entry.eventId || !entry.userId) return false;
    const entries = await readCheckinQueue(store);
    const isSame = isEntryOf(entry.eventId, entry.userId);
    const before = entries.find(isSame);
    const queuedAt = entry.queuedAt ?? Date.now();
    const wasAway = entries.some(
      (other) =>
        other.userId === entry.userId &&
        other.queuedAt > (before?.queuedAt ?? 0) &&
        other.queuedAt < queuedAt,
    );
    const isRepeated = before && !before.isTakenBack === !entry.isTakenBack;
    // Replace entries older than a day, because the backend rejects them. Otherwise the next day of a
    // festival would be lost.
    if (isRepeated && !wasAway && queuedAt < before.queuedAt + DAY_MS) return true;
    const added: PendingCheckin = { ...entry, coords: entry.coords ?? null, queuedAt };
    return store.setJson(
      QUEUE_KEY,
      [...entries.filter((other) => !isSame(other)), added].slice(-MAX_ENTRIES),
    );
  });

/** Removes an entry and returns the remaining ones. Taps later than `upTo` stay queued. */
export const removeCheckin = (
  store: QueueStorage | null | undefined,
  eventId: string,
  userId: string,
  upTo = Infinity,
): Promise<PendingCheckin[]> =>
  runInQueue(async () => {
    const isSent = isEntryOf(eventId, userId);
    const left = (await readCheckinQueue(store)).filter((entry) => !isSent(entry) || entry.queuedAt > upTo);
    return (await store?.setJson(QUEUE_KEY, left)) ? left : [];
  });

/** Touch Downs without a response, by event and user, until they are queued or sent. */
export const unconfirmedCheckins = new Map<string, PendingCheckin>();
export const checkinKey = (eventId: string, userId: string) => `${eventId}:${userId}`;

export const markCheckinUnconfirmed = (entry: PendingCheckin) =>
  unconfirmedCheckins.set(checkinKey(entry.eventId, entry.userId), entry);

/** Drops the user's queued Touch Downs, which would otherwise reveal their location later. */
export const clearPendingCheckins = (userId: string) => {
  for (const [key, entry] of unconfirmedCheckins)
    if (entry.userId === userId) unconfirmedCheckins.delete(key);
  return runInQueue(async () => {
    const entries = await readCheckinQueue(storage);
    const left = entries.filter((entry) => entry.userId !== userId);
    if (left.length < entries.length) await storage.setJson(QUEUE_KEY, left);
  });
};
