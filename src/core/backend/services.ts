import { AuthClient, createClient } from '@supabase/supabase-js';
import { BACKEND_KEY } from '../settings/settings';
import { BACKEND, SESSION_KEY, signInChanges } from './ownSession';
import type { Database } from './schema';
import { sessionStore } from './sessionStore';

/**
 * Sign-in, live changes and files, asked with the token that the caller gives. Ask `backendServices()` for them:
 * their code comes when somebody needs it.
 */
export function openServices(callerToken: () => Promise<string>) {
  const client = createClient<Database>(BACKEND, BACKEND_KEY || 'none', { accessToken: callerToken });
  const auth = new AuthClient({
    url: `${BACKEND}/auth/v1`,
    headers: { apikey: BACKEND_KEY, Authorization: `Bearer ${BACKEND_KEY}` },
    storage: sessionStore,
    storageKey: SESSION_KEY,
    // It would try for half a minute, then not again for a minute, and speak as a guest meanwhile: see `freshSession`.
    autoRefreshToken: false,
    persistSession: true,
    detectSessionInUrl: false,
  });
  auth.onAuthStateChange((event, session) => {
    // The first event says "nobody" also when the backend could not be reached.
    if (event === 'INITIAL_SESSION') return;
    void client.realtime.setAuth();
    signInChanges.tell(event, session);
  });
  return Object.assign(client, { auth });
}
