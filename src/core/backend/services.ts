import { AuthClient, createClient } from '@supabase/supabase-js';
import { BACKEND_KEY } from '../settings/settings';
import { authChanges, BACKEND_BASE_URL, SESSION_KEY } from './ownSession';
import { abortAfter } from './requestTimeout';
import type { Database } from './schema';
import { sessionStore } from './sessionStore';

/**
 * Longer than for database requests: a sign-up waits until its email is sent, an account deletion until all
 * data is erased.
 */
const REQUEST_TIMEOUT_MS = 30_000;

const fetchWithTimeout: typeof fetch = (input, init) =>
  abortAfter(REQUEST_TIMEOUT_MS, (signal) => fetch(input, { ...init, signal }), init?.signal);

/**
 * Creates the clients for authentication, realtime and storage. Call `backendServices()` instead, which loads
 * this code on demand.
 */
export function createServices(callerToken: () => Promise<string>) {
  const client = createClient<Database>(BACKEND_BASE_URL, BACKEND_KEY || 'none', {
    accessToken: callerToken,
    global: { fetch: fetchWithTimeout },
  });
  const auth = new AuthClient({
    url: `${BACKEND_BASE_URL}/auth/v1`,
    headers: { apikey: BACKEND_KEY, Authorization: `Bearer ${BACKEND_KEY}` },
    fetch: fetchWithTimeout,
    storage: sessionStore,
    storageKey: SESSION_KEY,
    // `getFreshSession` refreshes the token instead. The client would retry for half a minute, pause for a
    // minute and send requests without the user's rights meanwhile.
    autoRefreshToken: false,
    persistSession: true,
    detectSessionInUrl: false,
  });
  const changed: typeof authChanges.emit = (event, session) => {
    void client.realtime.setAuth();
    authChanges.emit(event, session);
  };
  auth.onAuthStateChange((event, session) => {
    // Supabase also emits `INITIAL_SESSION` with a null session when the token refresh failed offline; ignore
    // it.
    if (event !== 'INITIAL_SESSION') changed(event, session);
  });
  // The client doesn't inform other tabs if the sign-out request failed.
  sessionStore.watchRemoval(SESSION_KEY, () => changed('SIGNED_OUT', null));
  return Object.assign(client, { auth });
}
