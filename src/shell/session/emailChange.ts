import { backendClient, backendServices } from '../../core/backend/backendClient';
import { retryOnce } from '../../core/backend/requests';
import { APP_WEB_URL } from '../../core/settings/settings';
import { createSignal } from '../../core/signal';
import { storage } from '../../core/store/storage';
import { HOUR_MS } from '../../core/time/time';
import { isValidEmail } from './accountRules';
import { emailChangeRefusal, isKnownEmail, WAIT_A_MINUTE_TEXT } from './authErrors';

/** The backend sends these links at most once a minute. */
const MIN_INTERVAL_MS = 60_000;

interface EmailChange {
  email: string;
  requestedAt: number;
}

const storageKey = (userId: string) => `zuzez_email_change:${userId}`;

export const emailChangeRequested = createSignal();

/**
 * Returns the last requested change while its links work. It is stored on this device, because the backend
 * stores none for an address that already has an account.
 */
export async function readEmailChange(userId: string) {
  const change = await storage.getJson<EmailChange>(storageKey(userId));
  return change && Math.abs(Date.now() - change.requestedAt) < HOUR_MS ? change : null;
}

export const forgetEmailChange = (userId: string) => storage.remove(storageKey(userId));

/**
 * Sends a link to the current and to the new address. Returns an error message, or null if the links are on
 * their way. For an address that already has an account it returns null too, so that the app doesn't reveal
 * who has one.
 */
export async function requestEmailChange(
  user: { id: string; email?: string },
  input: string,
): Promise<string | null> {
  const email = input.trim().toLowerCase();
  if (!isValidEmail(email)) return 'Please enter a valid email address.';
  if (email === user.email) return 'You already sign in with this address.';
  const last = await readEmailChange(user.id);
  if (last && Date.now() - last.requestedAt < MIN_INTERVAL_MS)
    return last.email === email ? null : WAIT_A_MINUTE_TEXT;
  const { error } = await backendServices()
    .then(({ auth }) => auth.updateUser({ email }, { emailRedirectTo: APP_WEB_URL || undefined }))
    .catch((error) => ({ error }));
  if (error && !isKnownEmail(error)) return emailChangeRefusal(error);
  await storage.setJson(storageKey(user.id), { email, requestedAt: Date.now() });
  emailChangeRequested.emit();
  return null;
}

/** Reads the account's current address, which is stored in the session. */
export const refreshSession = () =>
  backendServices()
    .then(({ auth }) => auth.refreshSession())
    .catch(() => {});

/**
 * Stores that one of the two links was opened. Returns whether both were and the address has changed, or null
 * if the link has expired. Throws if the backend can't be reached.
 */
export async function confirmEmailChange(token: string): Promise<boolean | null> {
  const { data, error } = await retryOnce(() =>
    backendClient.rpc('confirm_email_change', { p_token_hash: token }),
  );
  if (error) throw error;
  return data;
}
