import { backendClient } from '../../core/backend/backendClient';
import { currentUserId } from '../../core/backend/currentUser';
import { readOwnRow } from '../../core/backend/ownRow';
import { callWrite, writeTwice } from '../../core/backend/requests';
import { createSignal } from '../../core/signal';
import { hiding } from '../../core/store/hiding';
import { forgetWithPerson } from '../../core/store/personal';
import { soon } from '../../core/withTimeout';
import { whenBack } from '../../device/network/connection';
import { dropWaitingCheckins } from '../events/door/checkinQueue';
import { outdated } from '../kit/outdated';
import { PresenceManager } from './presenceManager';
import { profileChanges } from './profileChanges';

const AGAIN_MS = 5000;

/** "going": others may still see the person. "gone": confirmed, and the profile here may not say so yet. */
export interface Vanishing {
  userId: string;
  state: 'going' | 'gone';
}

let vanishing: Vanishing | null = null;
let again: ReturnType<typeof setTimeout> | undefined;
let sending: Promise<unknown> = Promise.resolve();
const changes = createSignal();

function put(next: Vanishing | null) {
  vanishing = next;
  changes.tell();
}

const isGoing = (userId: string) => vanishing?.userId === userId && vanishing.state === 'going';

/** Asks again after changes of the profile that were sent before: they may have arrived last. */
async function request(userId: string): Promise<boolean> {
  for (;;) {
    const before = profileChanges.underway();
    const ok =
      (await currentUserId()) === userId &&
      (await callWrite('PanicMode.disappear', () => backendClient.rpc('panic_disappear')));
    const older = before ?? profileChanges.underway();
    if (!ok || !older) return ok;
    await older;
  }
}

async function send(userId: string): Promise<boolean> {
  clearTimeout(again);
  const answer = request(userId);
  sending = answer;
  const ok = await answer;
  if (!isGoing(userId)) return ok;
  if (ok) {
    await hiding.end(userId);
    outdated('presence', { userId });
    outdated('nights', { userId });
    put({ userId, state: 'gone' });
  } else {
    clearTimeout(again);
    again = setTimeout(() => void send(userId), AGAIN_MS);
  }
  return ok;
}

whenBack(() => {
  if (vanishing?.state === 'going') void send(vanishing.userId);
});

function begin(userId: string) {
  put({ userId, state: 'going' });
  PresenceManager.keepQuiet();
  void dropWaitingCheckins(userId);
  return send(userId);
}

/** Makes somebody vanish everywhere at once, and brings them back. */
export const PanicMode = {
  get: () => vanishing,
  watch: changes.watch,

  /** Noted here first, then repeated until the backend confirms it. `ok` tells whether it did at once. */
  async disappear(userId: string | null | undefined): Promise<{ ok: boolean }> {
    if (!userId) return { ok: false };
    const noted = hiding.begin(userId);
    const sent = begin(userId);
    await noted;
    return { ok: await sent };
  },

  /** Goes on with what an earlier run of the app could not finish. */
  async resume(userId: string): Promise<void> {
    if ((await hiding.isOn(userId)) && !isGoing(userId)) await begin(userId);
  },

  /** The profile here tells it by now. */
  settle: () => vanishing?.state === 'gone' && put(null),

  /** Mode and switches as they were before. Without an answer nobody knows whether others see them again. */
  async restore(userId: string | null | undefined): Promise<{ ok: boolean; isUnknown?: true }> {
    if (!userId) return { ok: false };
    clearTimeout(again);
    // What is still on its way would arrive last.
    await sending;
    clearTimeout(again);
    const isStored = await writeTwice('PanicMode.restore', () => backendClient.rpc('undo_panic'));
    // It may have arrived, and only the answers were lost.
    const row = isStored ? null : await soon(readOwnRow(userId));
    const ok = isStored || row?.before_panic === null;
    if (ok) {
      await hiding.end(userId);
      put(null);
      outdated('presence', { userId });
      void PresenceManager.goOnline(userId);
    } else if (isGoing(userId)) again = setTimeout(() => void send(userId), AGAIN_MS);
    return ok || row ? { ok } : { ok, isUnknown: true };
  },
};

// The note stays on the device: it is finished when its owner comes back.
forgetWithPerson(() => {
  clearTimeout(again);
  put(null);
});
