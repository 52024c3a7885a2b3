import type { Session } from '@supabase/supabase-js';
import { backendServices } from '../../core/backend/backendClient';
import { authChanges, getStoredSession, SESSION_KEY } from '../../core/backend/ownSession';
import { sessionStore } from '../../core/backend/sessionStore';
import { storage } from '../../core/store/storage';

/**
 * Storage key of the user who is signing out. Offline this takes seconds, and the app may be closed
 * meanwhile.
 */
const SIGNING_OUT_KEY = 'zuzez_signing_out';
export const markSigningOut = (userId: string) => storage.set(SIGNING_OUT_KEY, userId);
export const clearSigningOut = () => storage.remove(SIGNING_OUT_KEY);

/** User whose sign-out was interrupted. Read only once. */
let interruptedSignOut: string | null = null;
export function takeInterruptedSignOut() {
  const userId = interruptedSignOut;
  interruptedSignOut = null;
  if (userId) void clearSigningOut();
  return userId;
}

let initialSession: Session | null | undefined;

/** Returns the session found at startup, only once; undefined while it isn't known. */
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
 * Returns the session stored on this device, after completing an interrupted sign-out. It identifies the user
 * before the first response, also offline.
 */
export function restoreSession(): Promise<Session | null> {
  if (isInitialRead) return getStoredSession();
  pendingRead ??= readInitialSession();
  return pendingRead;
}

/**
 * Removes the user's session from this device, even if the backend can't be reached. Another tab may have
 * signed in a different user by now.
 */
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
