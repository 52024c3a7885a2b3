import { AuthClient, createClient } from '@supabase/supabase-js';
import { BACKEND_KEY } from '../settings/settings';
import { authChanges, BACKEND_BASE_URL, SESSION_KEY } from './ownSession';
import { abortAfter } from './requestTimeout';
import type { Database } from './schema';
import { sessionStore } from './sessionStore';

/** Longer than for rows: a sign-up waits until its mail is sent, and an account's end until all is erased. */
const REQUEST_TIMEOUT_MS = 30_000;

const fetchWithTimeout: typeof fetch = (input, init) =>
  abortAfter(REQUEST_TIMEOUT_MS, (signal) => fetch(input, { ...init, signal }), init?.signal);

/**
 * Sign-in, live changes and files, asked with the token that the caller gives. Ask `backendServices()` for them:
 * their code comes when somebody needs it.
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
    // It would try for half a minute, then not again for a minute, and speak as a guest meanwhile: see `freshSession`.
    autoRefreshToken: false,
    persistSession: true,
    detectSessionInUrl: false,
  });
  const changed: typeof authChanges.emit = (event, session) => {
    void client.realtime.setAuth();
    authChanges.emit(event, session);
  };
  auth.onAuthStateChange((event, session) => {
    // The first event says "nobody" also when the backend could not be reached.
    if (event !== 'INITIAL_SESSION') changed(event, session);
  });
  // The client tells other tabs of no sign-out that the backend could not be told of.
  sessionStore.watchRemoval(SESSION_KEY, () => changed('SIGNED_OUT', null));
  return Object.assign(client, { auth });
}
