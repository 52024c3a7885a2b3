import type { Session } from '@supabase/supabase-js';
import { backendClient } from '../../core/backendClient';
import { sessionStore } from '../../core/sessionStore';

const { storageKey } = backendClient.auth as unknown as { storageKey: string };

/**
 * The sign-in as this device keeps it. It says who is here before the backend was asked, also when
 * the backend can't be reached; the client renews it, or removes it when the backend refuses.
 */
export async function storedSession(): Promise<Session | null> {
  try {
    const session = JSON.parse((await sessionStore.getItem(storageKey)) ?? 'null');
    return session?.user?.id ? session : null;
  } catch {
    return null;
  }
}

/** Ends the sign-in here when the backend could not be told. */
export async function forgetSession() {
  try {
    await sessionStore.removeItem(storageKey);
    await backendClient.realtime.setAuth();
  } catch {}
}
