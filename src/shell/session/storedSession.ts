import type { Session } from '@supabase/supabase-js';
import { backendServices } from '../../core/backend/backendClient';
import { keptSession, SESSION_KEY, signInChanges } from '../../core/backend/ownSession';
import { sessionStore } from '../../core/backend/sessionStore';
import { storage } from '../../core/store/storage';

/** Who is signing out here: on a dead line that takes seconds, and many have closed the app by then. */
const LEAVING = 'zuzez_signing_out';
export const noteLeaving = (userId: string) => storage.set(LEAVING, userId);
export const forgetLeaving = () => storage.remove(LEAVING);

/** Whose sign-out was cut short so, to be taken once. */
let cutShort: string | null = null;
export function takeCutShort() {
  const userId = cutShort;
  cutShort = null;
  if (userId) void forgetLeaving();
  return userId;
}

let atStart: Session | null | undefined;

/** What the first look found, to be taken once; undefined while it is not known. */
export function sessionAtStart() {
  const found = atStart;
  atStart = undefined;
  return found;
}

async function lookFirst() {
  const [kept, leaving] = await Promise.all([keptSession(), storage.get(LEAVING)]);
  const isCut = !!leaving && (kept?.user.id ?? leaving) === leaving;
  if (isCut) {
    cutShort = leaving;
    try {
      await sessionStore.removeItem(SESSION_KEY);
    } catch {}
  }
  atStart = isCut ? null : kept;
  hasLooked = true;
  return atStart;
}
let looking: ReturnType<typeof lookFirst> | undefined;
let hasLooked = false;

/**
 * The sign-in as this device keeps it. It says who is here before the backend was asked, also when
 * the backend can't be reached; the client renews it, or removes it when the backend refuses.
 */
export function storedSession(): Promise<Session | null> {
  if (hasLooked) return keptSession();
  looking ??= lookFirst();
  return looking;
}

/** Ends their sign-in here, whether or not the backend could be told. Another tab may have signed in somebody else by now. */
export async function forgetSession(userId: string | null) {
  const kept = await keptSession();
  if (kept && kept.user.id !== userId) return void (await forgetLeaving());
  try {
    await sessionStore.removeItem(SESSION_KEY);
    await forgetLeaving();
    signInChanges.tell('SIGNED_OUT', null);
    await (await backendServices()).realtime.setAuth();
  } catch {}
}
