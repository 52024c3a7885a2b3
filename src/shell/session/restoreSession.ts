import type { Session } from '@supabase/supabase-js';
import { backendServices } from '../../core/backend/backendClient';
import { authChanges, getStoredSession, SESSION_KEY } from '../../core/backend/ownSession';
import { sessionStore } from '../../core/backend/sessionStore';
import { storage } from '../../core/store/storage';

/** Who is signing out here: on a dead line that takes seconds, and many have closed the app by then. */
const SIGNING_OUT_KEY = 'zuzez_signing_out';
export const markSigningOut = (userId: string) => storage.set(SIGNING_OUT_KEY, userId);
export const clearSigningOut = () => storage.remove(SIGNING_OUT_KEY);

/** Whose sign-out was cut short so, to be taken once. */
let interruptedSignOut: string | null = null;
export function takeInterruptedSignOut() {
  const userId = interruptedSignOut;
  interruptedSignOut = null;
  if (userId) void clearSigningOut();
  return userId;
}

let initialSession: Session | null | undefined;

/** What the first look found, to be taken once; undefined while it is not known. */
export function takeInitialSession() {
  const session = initialSession;
  initialSession = undefined;
  return session;
}

async function readInitialSession() {
  const [session, signingOutUserId] = await Promise.all([getStoredSession(), storage.get(SIGNING_OUT_KEY)]);
  const isInterrupted = !!signingOutUserId && (session?.user.id ?? signingOutUserId) === signingOutUserId;
  if (isInterrupted) {
    interruptedSignOut = signingOutUserId;
    try {
      await sessionStore.removeItem(SESSION_KEY);
    } catch {}
  }
  initialSession = isInterrupted ? null : session;
  isInitialRead = true;
  return initialSession;
}
let pendingRead: ReturnType<typeof readInitialSession> | undefined;
let isInitialRead = false;

/**
 * The sign-in as this device keeps it. It says who is here before the backend was asked, also when
 * the backend can't be reached; the client renews it, or removes it when the backend refuses.
 */
export function restoreSession(): Promise<Session | null> {
  if (isInitialRead) return getStoredSession();
  pendingRead ??= readInitialSession();
  return pendingRead;
}

/** Ends their sign-in here, whether or not the backend could be told. Another tab may have signed in somebody else by now. */
export async function clearSession(userId: string | null) {
  const session = await getStoredSession();
  if (session && session.user.id !== userId) return void (await clearSigningOut());
  try {
    await sessionStore.removeItem(SESSION_KEY);
    await clearSigningOut();
    authChanges.emit('SIGNED_OUT', null);
    await (await backendServices()).realtime.setAuth();
  } catch {}
}
