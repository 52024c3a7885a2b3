import type { Session } from '@supabase/supabase-js';
import { backendServices } from '../../core/backend/backendClient';
import { keptSession, SESSION_KEY, signInChanges } from '../../core/backend/ownSession';
import { sessionStore } from '../../core/backend/sessionStore';

let atStart: Session | null | undefined;

/** What the first look found, to be taken once; undefined while it is not known. */
export function sessionAtStart() {
  const found = atStart;
  atStart = undefined;
  return found;
}

let hasLooked = false;

/**
 * The sign-in as this device keeps it. It says who is here before the backend was asked, also when
 * the backend can't be reached; the client renews it, or removes it when the backend refuses.
 */
export async function storedSession(): Promise<Session | null> {
  const found = await keptSession();
  if (!hasLooked) atStart = found;
  hasLooked = true;
  return found;
}

/** Ends their sign-in here, whether or not the backend could be told. Another tab may have signed in somebody else by now. */
export async function forgetSession(userId: string | null) {
  const kept = await keptSession();
  if (kept && kept.user.id !== userId) return;
  try {
    await sessionStore.removeItem(SESSION_KEY);
    signInChanges.tell('SIGNED_OUT', null);
    await (await backendServices()).realtime.setAuth();
  } catch {}
}
