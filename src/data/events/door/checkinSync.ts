import { backendClient } from '../../../core/backend/backendClient';
import { currentUserId } from '../../../core/backend/currentUser';
import { refusalText } from '../../../core/backend/requests';
import { log } from '../../../core/log';
import { pendingPrivacyChange } from '../../../core/store/pendingPrivacyChange';
import { storage } from '../../../core/store/storage';
import { showToast } from '../../../core/toast';
import { isOffline, onReconnect } from '../../../device/network/connection';
import { DeviceSync, EVENT_STATUS_TOPIC } from '../../kit/deviceSync';
import { hasRow } from '../../kit/hasRow';
import { invalidate } from '../../kit/invalidate';
import type { Insert } from '../../records';
import {
  type Coords,
  checkinKey,
  enqueueCheckin,
  type PendingCheckin,
  readCheckinQueue,
  removeCheckin,
  type TouchDownOptions,
  unconfirmedCheckins,
} from './checkinQueue';
import { rewardTouchDown } from './touchDownReward';

/** The first retry gives the connection time to recover; later delays double. */
const MIN_RETRY_DELAY_MS = 5000;
const MAX_RETRY_DELAY_MS = 30_000;

/** Stores a Touch Down. Sending it again changes nothing. */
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

/** Deletes the Touch Down unless another device has made a later one. */
const deleteTouchDown = ({ eventId, userId, queuedAt }: PendingCheckin) =>
  backendClient
    .from('live_checkins')
    .delete()
    .match({ event_id: eventId, user_id: userId })
    .lte('checked_in_at', new Date(queuedAt).toISOString());

/**
 * Error codes for an unreachable or overloaded backend or an expired session. They don't concern the row, so
 * a retry can succeed.
 */
const RETRYABLE_CODES = /^(PGRST[03]|08|40|53|57|58|XX)/;

/** Returns whether the request failed for reasons other than its content, so that a retry makes sense. */
export const isRetryableError = (error: { code?: string } | null | undefined) =>
  !!error && (!error.code || RETRYABLE_CODES.test(error.code));

onReconnect(() => {
  retryDelay = MIN_RETRY_DELAY_MS;
  void CheckinSync.drain();
});

let retryTimer: ReturnType<typeof setTimeout> | undefined;
let retryDelay = MIN_RETRY_DELAY_MS;
function scheduleRetry() {
  clearTimeout(retryTimer);
  retryTimer = setTimeout(CheckinSync.drain, retryDelay);
  retryDelay = Math.min(2 * retryDelay, MAX_RETRY_DELAY_MS);
}

/**
 * Shows why a queued change was rejected, unless an earlier attempt was stored and only its response was
 * lost.
 */
async function showRefusalToast({ eventId, userId, isTakenBack = false }: PendingCheckin, error: unknown) {
  log.error('CheckinSync.drain', error);
  const isStored = await hasRow('CheckinSync', 'live_checkins', { event_id: eventId, user_id: userId });
  if (isStored !== isTakenBack) return;
  const problem = isTakenBack ? 'is still there' : 'was not logged';
  showToast(`Your Touch Down ${problem}. ${refusalText(error) ?? ''}`.trim(), 'error');
}

let activeRun: Promise<number> | null = null;

async function sendQueue() {
  const userId = await currentUserId();
  // Wait until the server has confirmed the switch to ghost mode: sending this first would reveal the user's
  // location.
  if (userId && (await pendingPrivacyChange.isPending(userId))) {
    scheduleRetry();
    return 0;
  }
  const entries = (await readCheckinQueue(storage)).filter((entry) => entry.userId === userId);
  let done = 0;
  for (const entry of entries) {
    const { error } = await (entry.isTakenBack ? deleteTouchDown : insertTouchDown)(entry);
    if (isRetryableError(error)) {
      scheduleRetry();
      break;
    }
    // Another user has signed in meanwhile, so the rejection may concern their session.
    if (error && (await currentUserId()) !== userId) break;
    // The rejection is final: the event was deleted or is over for this user.
    if (error) await showRefusalToast(entry, error);
    else done++;
    await removeCheckin(storage, entry.eventId, entry.userId, entry.queuedAt);
    if (!error && !entry.isTakenBack) await rewardTouchDown(entry.eventId, entry.userId);
    invalidate('touchDown', entry);
    DeviceSync.send({ about: EVENT_STATUS_TOPIC, id: entry.eventId });
  }
  return done;
}

export const CheckinSync = {
  /** Queues a Touch Down that got no response. Returns false if it was rejected or can't be queued. */
  async queueIfOffline(
    eventId: string,
    userId: string,
    coords: Coords | null = null,
    options: TouchDownOptions = {},
  ): Promise<boolean> {
    const key = checkinKey(eventId, userId);
    const tapped = unconfirmedCheckins.get(key);
    if (!tapped && !isOffline()) return false;
    const queued = await enqueueCheckin(storage, tapped ?? { eventId, userId, coords, ...options });
    if (queued) {
      unconfirmedCheckins.delete(key);
      scheduleRetry();
    }
    return queued;
  },

  /** Sends the signed-in user's queue. Returns how many entries were stored. */
  drain(): Promise<number> {
    if (isOffline()) {
      // The device may report "offline" by mistake and then emits no event, so keep retrying.
      scheduleRetry();
      return Promise.resolve(0);
    }
    clearTimeout(retryTimer);
    activeRun ??= sendQueue().finally(() => {
      activeRun = null;
    });
    return activeRun;
  },
};
