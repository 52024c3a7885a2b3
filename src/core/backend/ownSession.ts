import type { AuthChangeEvent, Session } from '@supabase/supabase-js';
import { BACKEND_URL } from '../settings/settings';
import { sessionStore } from './sessionStore';

/** Without its setting the app still starts; every call then fails as if the backend were away. */
export const BACKEND_BASE_URL = BACKEND_URL || 'http://backend.invalid';

/** Where this device keeps the sign-in. The page reads it there too, before the app's code has come. */
export const SESSION_KEY = `sb-${new URL(BACKEND_BASE_URL).hostname.split('.')[0]}-auth-token`;

/** The sign-in as this device keeps it, also when it has run out or the backend can't be reached. */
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

/** Somebody signed in or out here or in another tab, or the sign-in was renewed. */
export const authChanges = {
  watch(listener: Listener) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  emit: ((event, session) => {
    for (const listener of listeners) listener(event, session);
  }) as Listener,
};
