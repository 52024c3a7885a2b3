import type { Session } from '@supabase/supabase-js';
import { BACKEND_KEY } from '../settings/settings';
import { BACKEND, keptSession, SESSION_KEY, signInChanges } from './ownSession';
import { within } from './patience';
import { sessionStore } from './sessionStore';

/** A sign-in that ends sooner is renewed before it is used. */
const RENEW_MS = 90_000;
/** Nobody waits longer for a backend that doesn't answer. */
const PATIENCE_MS = 8000;

/** The backend no longer takes this sign-in. */
export class SignInRefused extends Error {}

let refused = '';
/** The backend says that this token has run out: the device's clock was wrong, or has been set right since. */
export const noteRunOut = (token: string) => {
  refused = token;
};
export const isRunOut = (token?: string) => token === refused;

const timeLeft = ({ access_token, expires_at }: Session) =>
  isRunOut(access_token) ? 0 : (expires_at ?? 0) * 1000 - Date.now();

async function askForRenewal({ refresh_token }: Session): Promise<Session> {
  return within(PATIENCE_MS, async (signal) => {
    const answer = await fetch(`${BACKEND}/auth/v1/token?grant_type=refresh_token`, {
      method: 'POST',
      headers: { apikey: BACKEND_KEY, 'content-type': 'application/json' },
      body: JSON.stringify({ refresh_token }),
      signal,
    });
    if ([400, 401, 403].includes(answer.status)) throw new SignInRefused('Sign-in ended');
    if (!answer.ok) throw new Error(`No renewal (status ${answer.status})`);
    return await answer.json();
  });
}

async function renew(kept: Session): Promise<Session> {
  const answer = await askForRenewal(kept);
  // By this device's clock, which may be wrong and still measures the hour.
  const renewed = { ...answer, expires_at: Math.floor(Date.now() / 1000) + answer.expires_in };
  const now = await keptSession();
  if (now?.refresh_token !== kept.refresh_token) {
    // Another tab was quicker, or somebody signed out meanwhile.
    if (now?.user.id === kept.user.id) return now;
    throw new Error('Signed out meanwhile');
  }
  await sessionStore.setItem(SESSION_KEY, JSON.stringify(renewed));
  signInChanges.tell('TOKEN_REFRESHED', renewed);
  return renewed;
}

let renewing: Promise<Session> | null = null;

/**
 * The kept sign-in, renewed when it is about to end; null for a guest. Raises when it has run out and can't be
 * renewed: whoever it belongs to is still a member, only without a connection.
 */
export async function freshSession(): Promise<Session | null> {
  const kept = await keptSession();
  if (!kept || timeLeft(kept) > RENEW_MS) return kept;
  renewing ??= renew(kept).finally(() => {
    renewing = null;
  });
  try {
    return await renewing;
  } catch (error) {
    if (timeLeft(kept) > 0) return kept;
    throw error;
  }
}
