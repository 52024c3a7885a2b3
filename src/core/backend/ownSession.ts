import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { BACKEND_URL } from '../settings/settings';
import { sessionStore } from './sessionStore';

/** Base URL of the backend. If the setting is missing, the app still starts, but every request fails. */
export const BACKEND_BASE_URL = BACKEND_URL || 'http://backend.invalid';

/** Storage key of the session. The page's inline script reads it too. */
export const SESSION_KEY = `sb-${new URL(BACKEND_BASE_URL).hostname.split('.')[0]}-auth-token`;

/** Returns the session stored on this device, even if it has expired. */
export async function getStoredSession(): Promise<Session | null> {
  try {
    const session = JSON.parse((await sessionStore.getItem(SESSION_KEY)) ?? 'null');
    return session?.user?.id ? session : null;
  } catch {
    return null;
  }
}

type Listener = (event: AuthChangeEvent, session: Session | null) => void;
const listeners = new Set<Listener>();

/** Emits sign-ins, sign-outs and token refreshes, also from other tabs. */
export const authChanges = {
  watch(listener: Listener) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  emit: ((event, session) => {
    for (const listener of listeners) listener(event, session);
  }) as Listener,
};
