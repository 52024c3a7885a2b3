import { backendClient } from '../../core/backend/backendClient';
import { currentUserId } from '../../core/backend/currentUser';
import { readOwnProfileRow } from '../../core/backend/ownProfileRow';
import { callWrite } from '../../core/backend/requests';
import { createSignal } from '../../core/signal';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { onSignOut } from '../../core/store/userSession';
import { withSoftTimeout } from '../../core/withTimeout';
import { onReconnect } from '../../device/network/connection';
import { clearPendingCheckins } from '../events/door/checkinQueue';
import { invalidate } from '../kit/invalidate';
import { pendingProfileUpdates } from './pendingProfileUpdates';
import { PresenceManager } from './presenceManager';

const RETRY_DELAY_MS = 5000;

/**
 * "going": the backend hasn't confirmed "Disappear now" yet, so others may still see the user. "gone": it is
 * confirmed, but the local profile may be older.
 */
export interface PanicState {
  userId: string;
  state: 'going' | 'gone';
}

let panicState: PanicState | null = null;
let retryTimer: ReturnType<typeof setTimeout> | undefined;
let sending: Promise<unknown> = Promise.resolve();
const panicSignal = createSignal();

function setPanicState(next: PanicState | null) {
  panicState = next;
  panicSignal.emit();
}

const isUnconfirmed = (userId: string) => panicState?.userId === userId && panicState.state === 'going';

/** Repeats the request if profile updates were running, because they may arrive later and undo it. */
async function request(userId: string): Promise<boolean> {
  for (;;) {
    const before = pendingProfileUpdates.underway();
    const ok =
      (await currentUserId()) === userId &&
      (await callWrite('PanicMode.disappear', () => backendClient.rpc('panic_disappear'), { attempts: 1 }));
    const older = before ?? pendingProfileUpdates.underway();
    if (!ok || !older) return ok;
    await older;
  }
}

async function send(userId: string): Promise<boolean> {
  clearTimeout(retryTimer);
  const pendingRequest = request(userId);
  sending = pendingRequest;
  const ok = await pendingRequest;
  if (!isUnconfirmed(userId)) return ok;
  if (ok) {
    await pendingPrivacyChange.end(userId);
    invalidate('presence', { userId });
    invalidate('nights', { userId });
    setPanicState({ userId, state: 'gone' });
  } else {
    clearTimeout(retryTimer);
    retryTimer = setTimeout(() => void send(userId), RETRY_DELAY_MS);
  }
  return ok;
}

onReconnect(() => {
  if (panicState?.state === 'going') void send(panicState.userId);
});

function startHiding(userId: string) {
  setPanicState({ userId, state: 'going' });
  PresenceManager.stopReporting();
  void clearPendingCheckins(userId);
  return send(userId);
}

/**
 * "Disappear now": switches the profile to ghost mode and hides it from searches until `restore` is called.
 */
export const PanicMode = {
  get: () => panicState,
  watch: panicSignal.watch,

  /**
   * Stores the request on the device and repeats it until the backend confirms it. `ok` is true if the first
   * attempt succeeded.
   */
  async disappear(userId: string | null | undefined): Promise<{ ok: boolean }> {
    if (!userId) return { ok: false };
    const pendingChange = pendingPrivacyChange.begin(userId);
    const firstAttempt = startHiding(userId);
    await pendingChange;
    return { ok: await firstAttempt };
  },

  /** Resumes a request that an earlier app run couldn't finish. */
  async resume(userId: string): Promise<void> {
    if ((await pendingPrivacyChange.isDisappearing(userId)) && !isUnconfirmed(userId))
      await startHiding(userId);
  },

  /** Ends the state "gone". Call it when the local profile includes the change. */
  settle: () => panicState?.state === 'gone' && setPanicState(null),

  /** Restores the previous identity mode and settings. `isUnknown` is set if there was no response. */
  async restore(userId: string | null | undefined): Promise<{ ok: boolean; isUnknown?: true }> {
    if (!userId) return { ok: false };
    clearTimeout(retryTimer);
    // A running request would arrive later and undo the change.
    await sending;
    clearTimeout(retryTimer);
    const isStored = await callWrite('PanicMode.restore', () => backendClient.rpc('undo_panic'));
    // The request may have succeeded with its response lost.
    const row = isStored ? null : await withSoftTimeout(readOwnProfileRow(userId));
    const ok = isStored || row?.before_panic === null;
    if (ok) {
      await pendingPrivacyChange.end(userId);
      setPanicState(null);
      invalidate('presence', { userId });
      void PresenceManager.goOnline(userId);
    } else if (isUnconfirmed(userId)) retryTimer = setTimeout(() => void send(userId), RETRY_DELAY_MS);
    return ok || row ? { ok } : { ok, isUnknown: true };
  },
};

// The stored request stays on the device and is resumed when its owner signs in again.
onSignOut(() => {
  clearTimeout(retryTimer);
  setPanicState(null);
});
