import { createClient } from '@supabase/supabase-js';
import { BACKEND_KEY } from '../settings/settings';
import { BACKEND, SESSION_KEY, signInChanges } from './ownSession';
import type { Database } from './schema';
import { refreshInForeground, sessionStore } from './sessionStore';

/** Sign-in, live changes and files. Ask `backendServices()` for it: its code comes when somebody needs it. */
export const services = createClient<Database>(BACKEND, BACKEND_KEY || 'none', {
  auth: {
    storage: sessionStore,
    storageKey: SESSION_KEY,
    autoRefreshToken: true,
    persistSession: true,
    detectSessionInUrl: false,
  },
});

services.auth.onAuthStateChange((event, session) => {
  // The first event says "nobody" also when the backend could not be reached.
  if (event !== 'INITIAL_SESSION') signInChanges.tell(event, session);
});
refreshInForeground(services.auth);
