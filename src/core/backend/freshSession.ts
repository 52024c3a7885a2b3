import type { Session } from '@supabase/supabase-js';
import { BACKEND_KEY } from '../settings/settings';
import { authChanges, BACKEND_BASE_URL, getStoredSession, SESSION_KEY } from './ownSession';
import { abortAfter } from './requestTimeout';
import { sessionStore } from './sessionStore';

/** Refresh the session if it expires sooner than this. */
const REFRESH_BEFORE_MS = 90_000;
const TIMEOUT_MS = 8000;

/** Thrown if the backend no longer accepts the session. */
export class SessionRejectedError extends Error {}

let expiredToken = '';
/** Records that the backend treats this token as expired, although it looks valid by the device's clock. */
export const markTokenExpired = (token: string) => {
  expiredToken = token;
};
export const isMarkedExpired = (token?: string) => token === expiredToken;

const timeLeft = ({ access_token, expires_at }: Session) =>
  isMarkedExpired(access_token) ? 0 : (expires_at ?? 0) * 1000 - Date.now();

async function requestRefresh({ refresh_token }: Session): Promise<Session> {
  return abortAfter(TIMEOUT_MS, async (signal) => {
    const response = await fetch(`${BACKEND_BASE_URL}/auth/v1/token?grant_type=refresh_token`, {
      method: 'POST',
      headers: { apikey: BACKEND_KEY, 'content-type': 'application/json' },
      body: JSON.stringify({ refresh_token }),
      signal,
    });
    if ([400, 401, 403].includes(response.status)) throw new SessionRejectedError('Sign-in ended');
    if (!response.ok) throw new Error(`No renewal (status ${response.status})`);
    return await response.json();
  });
}

async function refreshSession(session: Session): Promise<Session> {
  const newSession = await requestRefresh(session);
  // Use the device's clock for the expiry: even a wrong clock measures one hour correctly.
  const refreshed = { ...newSession, expires_at: Math.floor(Date.now() / 1000) + newSession.expires_in };
  const current = await getStoredSession();
  if (current?.refresh_token !== session.refresh_token) {
    // Another tab has refreshed the session, or the user has signed out.
    if (current?.user.id === session.user.id) return current;
    throw new Error('Signed out meanwhile');
  }
  await sessionStore.setItem(SESSION_KEY, JSON.stringify(refreshed));
  authChanges.emit('TOKEN_REFRESHED', refreshed);
  return refreshed;
}

let refreshing: Promise<Session> | null = null;

/**
 * Returns the stored session, refreshed if it is about to expire; null if no user is signed in. Throws if an
 * expired session can't be refreshed, because an offline user isn't signed out.
 */
export async function getFreshSession(): Promise<Session | null> {
  const session = await getStoredSession();
  if (!session || timeLeft(session) > REFRESH_BEFORE_MS) return session;
  refreshing ??= refreshSession(session).finally(() => {
    refreshing = null;
  });
  try {
    return await refreshing;
  } catch (error) {
    if (timeLeft(session) > 0) return session;
    throw error;
  }
}
