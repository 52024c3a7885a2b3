import type { Session } from '@supabase/supabase-js';
import { backendClient } from '../../core/backendClient';
import { sessionStore } from '../../core/sessionStore';

const { storageKey } = backendClient.auth as unknown as { storageKey: string };

let atStart: Session | null | undefined;

/** What the first look found, to be taken once; undefined while it is not known. */
export function sessionAtStart() {
  const found = atStart;
  atStart = undefined;
  return found;
}

let hasLooked = false;

/**
 * The sign-in as this device keeps it. It says who is here before the backend was asked, also when
 * the backend can't be reached; the client renews it, or removes it when the backend refuses.
 */
export async function storedSession(): Promise<Session | null> {
  const found = await readSession();
  if (!hasLooked) atStart = found;
  hasLooked = true;
  return found;
}

async function readSession(): Promise<Session | null> {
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
