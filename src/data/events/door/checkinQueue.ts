import { backendClient } from '../../../core/backend/backendClient';
import { currentUserId } from '../../../core/backend/currentUser';
import { log } from '../../../core/log';
import { oneByOne } from '../../../core/oneByOne';
import { hiding } from '../../../core/store/hiding';
import { storage } from '../../../core/store/storage';
import { tell } from '../../../core/tell';
import { DAY } from '../../../core/time/time';
import { isOffline, whenBack } from '../../../device/network/connection';
import { hasRow } from '../../kit/hasRow';
import { outdated } from '../../kit/outdated';
import { EVENT_MARKS, OwnDevices } from '../../kit/ownDevices';
import { refusalText } from '../../kit/refusal';
import type { Insert } from '../../records';

const QUEUE_KEY = 'zuzez_pending_checkins_v1';
const MAX_ENTRIES = 50;
/** A connection that is back takes a moment; later tries come ever later. */
const FIRST_RETRY_MS = 5000;
const LAST_RETRY_MS = 30_000;

export interface Coords {
  lat?: number | null;
  lon?: number | null;
}

export interface TouchDownOptions {
  /** When the person stops being shown as there. */
  expiresAt?: string | null;
  identityMode?: string | null;
}

export interface PendingCheckin extends TouchDownOptions {
  eventId: string;
  userId: string;
  coords: Coords | null;
  /** The time of the tap, in milliseconds. */
  queuedAt: number;
}

type Store = Pick<typeof storage, 'getJson' | 'setJson'>;

/** Stores a Touch Down once, however often it is sent. */
export const insertTouchDown = ({ eventId, userId, coords, queuedAt, ...options }: PendingCheckin) => {
  const row: Insert<'live_checkins'> = {
    event_id: eventId,
    user_id: userId,
    lat: coords?.lat ?? null,
    lon: coords?.lon ?? null,
    checked_in_at: new Date(queuedAt).toISOString(),
    ...(options.expiresAt && { expires_at: options.expiresAt }),
    ...(options.identityMode && { identity_mode: options.identityMode }),
  };
  return backendClient
    .from('live_checkins')
    .upsert(row, { onConflict: 'event_id,user_id', ignoreDuplicates: true });
};

/** Codes of a backend that is away, overloaded or wants a fresh sign-in: they say nothing about the row. */
const TROUBLE = /^(PGRST[03]|08|40|53|57|58|XX)/;

/** The request got no answer, or none about what was sent: it may be sent again later. */
export const mayArriveLater = (error: { code?: string } | null | undefined) =>
  !!error && (!error.code || TROUBLE.test(error.code));

/** For changes of the queue: none overwrites another. */
const inTurn = oneByOne();

export async function readCheckinQueue(store: Store | null | undefined): Promise<PendingCheckin[]> {
  const entries = await store?.getJson<PendingCheckin[]>(QUEUE_KEY);
  return Array.isArray(entries) ? entries : [];
}

const isOf = (eventId: string, userId: string) => (entry: PendingCheckin) =>
  entry.eventId === eventId && entry.userId === userId;

/** The events at which this device still has to say that somebody was; the last one is where they are. */
export async function waitingCheckins(userId: string): Promise<ReadonlySet<string>> {
  const entries = await readCheckinQueue(storage);
  return new Set(entries.flatMap((entry) => (entry.userId === userId ? [entry.eventId] : [])));
}

export const enqueueCheckin = (
  store: Store | null | undefined,
  entry: Omit<PendingCheckin, 'queuedAt' | 'coords'> & Partial<PendingCheckin>,
): Promise<boolean> =>
  inTurn(async () => {
    if (!store || !entry.eventId || !entry.userId) return false;
    const entries = await readCheckinQueue(store);
    const isSame = isOf(entry.eventId, entry.userId);
    const before = entries.find(isSame);
    const queuedAt = entry.queuedAt ?? Date.now();
    const wasAway = entries.some(
      (one) =>
        one.userId === entry.userId && one.queuedAt > (before?.queuedAt ?? 0) && one.queuedAt < queuedAt,
    );
    // One that has waited for a day is refused: the next day at the same festival is not lost with it.
    if (before && !wasAway && queuedAt < before.queuedAt + DAY) return true;
    const added: PendingCheckin = { ...entry, coords: entry.coords ?? null, queuedAt };
    return store.setJson(QUEUE_KEY, [...entries.filter((one) => !isSame(one)), added].slice(-MAX_ENTRIES));
  });

/** Answers the entries left. One that was tapped after `upTo` is still to be sent. */
export const removeCheckin = (
  store: Store | null | undefined,
  eventId: string,
  userId: string,
  upTo = Infinity,
): Promise<PendingCheckin[]> =>
  inTurn(async () => {
    const isSent = isOf(eventId, userId);
    const left = (await readCheckinQueue(store)).filter((entry) => !isSent(entry) || entry.queuedAt > upTo);
    return (await store?.setJson(QUEUE_KEY, left)) ? left : [];
  });

whenBack(() => {
  pause = FIRST_RETRY_MS;
  void CheckinSync.drain();
});

/** Touch Downs that got no answer, by event and person, until they are queued or sent. */
const unsent = new Map<string, PendingCheckin>();
const pairKey = (eventId: string, userId: string) => `${eventId}:${userId}`;

export const rememberUnsent = (entry: PendingCheckin) =>
  unsent.set(pairKey(entry.eventId, entry.userId), entry);

/** Who disappears leaves no Touch Down behind that would arrive later. */
export const dropWaitingCheckins = (userId: string) => {
  for (const [key, entry] of unsent) if (entry.userId === userId) unsent.delete(key);
  return inTurn(async () => {
    const entries = await readCheckinQueue(storage);
    const left = entries.filter((entry) => entry.userId !== userId);
    if (left.length < entries.length) await storage.setJson(QUEUE_KEY, left);
  });
};

let retry: ReturnType<typeof setTimeout> | undefined;
let pause = FIRST_RETRY_MS;
function tryLater() {
  clearTimeout(retry);
  retry = setTimeout(CheckinSync.drain, pause);
  pause = Math.min(2 * pause, LAST_RETRY_MS);
}

/** They were promised that it arrives. It may have, and only the answer got lost. */
async function tellRefused({ eventId, userId }: PendingCheckin, error: unknown) {
  log.error('CheckinSync.drain', error);
  const isMissing =
    (await hasRow('CheckinSync', 'live_checkins', { event_id: eventId, user_id: userId })) === false;
  if (isMissing) tell(`Your Touch Down was not logged. ${refusalText(error) ?? ''}`.trim(), 'error');
}

let draining: Promise<number> | null = null;

async function sendQueue() {
  const userId = await currentUserId();
  // It would say where they are, in front of the word that hides them.
  if (userId && (await hiding.isDue(userId))) {
    tryLater();
    return 0;
  }
  const entries = (await readCheckinQueue(storage)).filter((entry) => entry.userId === userId);
  let done = 0;
  for (const entry of entries) {
    const { error } = await insertTouchDown(entry);
    if (mayArriveLater(error)) {
      tryLater();
      break;
    }
    // Somebody else is here by now: what was refused was perhaps refused to them.
    if (error && (await currentUserId()) !== userId) break;
    // The backend's no is final: the event is gone, or over for this person.
    if (error) await tellRefused(entry, error);
    else done++;
    await removeCheckin(storage, entry.eventId, entry.userId, entry.queuedAt);
    outdated('touchDown', entry);
    OwnDevices.tell({ about: EVENT_MARKS, id: entry.eventId });
  }
  return done;
}

export const CheckinSync = {
  /** Keeps a Touch Down that could not be sent; false when the backend was there and refused it. */
  async queueIfOffline(
    eventId: string,
    userId: string,
    coords: Coords | null = null,
    options: TouchDownOptions = {},
  ): Promise<boolean> {
    const key = pairKey(eventId, userId);
    const tapped = unsent.get(key);
    if (!tapped && !isOffline()) return false;
    const queued = await enqueueCheckin(storage, tapped ?? { eventId, userId, coords, ...options });
    if (queued) {
      unsent.delete(key);
      tryLater();
    }
    return queued;
  },

  /** Sends what the signed-in person has queued; answers how many are stored now. */
  drain(): Promise<number> {
    if (isOffline()) {
      // A phone that doubts its line says nothing when it holds: the backend's next answer to anybody tells.
      tryLater();
      return Promise.resolve(0);
    }
    clearTimeout(retry);
    draining ??= sendQueue().finally(() => {
      draining = null;
    });
    return draining;
  },
};
