import { createClient } from '@supabase/supabase-js';
import type { Database } from '../data/schema';
import { backendFetch } from './backendFetch';
import { refreshInForeground, sessionStore } from './sessionStore';
import { BACKEND_KEY, BACKEND_URL } from './settings';

/** Without its settings the app still starts; every call then fails as if the backend were away. */
export const backendClient = createClient<Database>(
  BACKEND_URL || 'http://backend.invalid',
  BACKEND_KEY || 'none',
  {
    global: { fetch: backendFetch },
    auth: { storage: sessionStore, autoRefreshToken: true, persistSession: true, detectSessionInUrl: false },
  },
);

export const isBackendEnabled = true;

// Its own retries of reads would multiply with ours.
(backendClient as unknown as { rest: { retry: boolean } }).rest.retry = false;

refreshInForeground(backendClient.auth);
