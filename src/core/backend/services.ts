import { AuthClient, createClient } from '@supabase/supabase-js';
import { BACKEND_KEY } from '../settings/settings';
import { BACKEND, SESSION_KEY, signInChanges } from './ownSession';
import { within } from './patience';
import type { Database } from './schema';
import { sessionStore } from './sessionStore';

/** Longer than for rows: a sign-up waits until its mail is sent, and an account's end until all is erased. */
const PATIENCE_MS = 30_000;

const patientFetch: typeof fetch = (input, init) =>
  within(PATIENCE_MS, (signal) => fetch(input, { ...init, signal }), init?.signal);

/**
 * Sign-in, live changes and files, asked with the token that the caller gives. Ask `backendServices()` for them:
 * their code comes when somebody needs it.
 */
export function openServices(callerToken: () => Promise<string>) {
  const client = createClient<Database>(BACKEND, BACKEND_KEY || 'none', {
    accessToken: callerToken,
    global: { fetch: patientFetch },
  });
  const auth = new AuthClient({
    url: `${BACKEND}/auth/v1`,
    headers: { apikey: BACKEND_KEY, Authorization: `Bearer ${BACKEND_KEY}` },
    fetch: patientFetch,
    storage: sessionStore,
    storageKey: SESSION_KEY,
    // It would try for half a minute, then not again for a minute, and speak as a guest meanwhile: see `freshSession`.
    autoRefreshToken: false,
    persistSession: true,
    detectSessionInUrl: false,
  });
  const changed: typeof signInChanges.tell = (event, session) => {
    void client.realtime.setAuth();
    signInChanges.tell(event, session);
  };
  auth.onAuthStateChange((event, session) => {
    // The first event says "nobody" also when the backend could not be reached.
    if (event !== 'INITIAL_SESSION') changed(event, session);
  });
  // The client tells other tabs of no sign-out that the backend could not be told of.
  sessionStore.watchRemoval(SESSION_KEY, () => changed('SIGNED_OUT', null));
  return Object.assign(client, { auth });
}
