import { backendClient } from '../../core/backend/backendClient';
import { currentUserId } from '../../core/backend/currentUser';
import { readOwnProfileRow } from '../../core/backend/ownProfileRow';
import { callWrite, writeWithRetry } from '../../core/backend/requests';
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

/** "going": others may still see the person. "gone": confirmed, and the profile here may not say so yet. */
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

/** Asks again after changes of the profile that were sent before: they may have arrived last. */
async function request(userId: string): Promise<boolean> {
  for (;;) {
    const before = pendingProfileUpdates.underway();
    const ok =
      (await currentUserId()) === userId &&
      (await callWrite('PanicMode.disappear', () => backendClient.rpc('panic_disappear')));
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
  PresenceManager.keepQuiet();
  void clearPendingCheckins(userId);
  return send(userId);
}

/** Makes somebody vanish everywhere at once, and brings them back. */
export const PanicMode = {
  get: () => panicState,
  watch: panicSignal.watch,

  /** Noted here first, then repeated until the backend confirms it. `ok` tells whether it did at once. */
  async disappear(userId: string | null | undefined): Promise<{ ok: boolean }> {
    if (!userId) return { ok: false };
    const noted = pendingPrivacyChange.begin(userId);
    const firstAttempt = startHiding(userId);
    await noted;
    return { ok: await firstAttempt };
  },

  /** Goes on with what an earlier run of the app could not finish. */
  async resume(userId: string): Promise<void> {
    if ((await pendingPrivacyChange.isOn(userId)) && !isUnconfirmed(userId)) await startHiding(userId);
  },

  /** The profile here tells it by now. */
  settle: () => panicState?.state === 'gone' && setPanicState(null),

  /** Mode and switches as they were before. Without an answer nobody knows whether others see them again. */
  async restore(userId: string | null | undefined): Promise<{ ok: boolean; isUnknown?: true }> {
    if (!userId) return { ok: false };
    clearTimeout(retryTimer);
    // What is still on its way would arrive last.
    await sending;
    clearTimeout(retryTimer);
    const isStored = await writeWithRetry('PanicMode.restore', () => backendClient.rpc('undo_panic'));
    // It may have arrived, and only the answers were lost.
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

// The note stays on the device: it is finished when its owner comes back.
onSignOut(() => {
  clearTimeout(retryTimer);
  setPanicState(null);
});
