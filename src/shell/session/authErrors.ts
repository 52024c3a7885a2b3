import { refusalText } from '../../core/backend/requests';
import { CONTACT_EMAIL } from '../legal';

interface AuthFailure {
  name?: string;
  message?: string;
  status?: number;
  code?: string;
}

/** Returns whether the backend gave no response or a server error, so nothing was decided. */
export const isUnreachable = ({ name, status }: AuthFailure) =>
  name === 'AuthRetryableFetchError' || !status || status >= 500;

/** Guests at a venue share one IP address, and the platform counts all their attempts together. */
export const TOO_MANY_ATTEMPTS_TEXT = 'Too many tries — wait a few minutes, then try again.';

export const WAIT_A_MINUTE_TEXT = 'Wait a minute, then try again.';

export const ACCOUNT_REMOVED_TEXT = `This account was removed by our moderators.${
  CONTACT_EMAIL && ` If you think this is wrong, write to ${CONTACT_EMAIL}.`
}`;

export function signInRefusal(error: AuthFailure) {
  if (isUnreachable(error)) return 'Sign in failed — check your connection.';
  if (error.code === 'email_not_confirmed')
    return 'Confirm your email first — the link is in your inbox. “Forgot password?” sends a new one.';
  if (error.code === 'user_banned') return ACCOUNT_REMOVED_TEXT;
  if (error.status === 429) return TOO_MANY_ATTEMPTS_TEXT;
  return 'Incorrect email or password. Please try again.';
}

/**
 * Returns whether the email already has an account. The backend reports this only if emails needn't be
 * confirmed before the first sign-in.
 */
export const isKnownEmail = ({ code }: AuthFailure) =>
  code === 'user_already_exists' || code === 'email_exists';

export function signUpRefusal(error: AuthFailure) {
  if (isKnownEmail(error)) return 'This email already has an account.';
  // If the database rejects the profile data, the auth server only returns status 500.
  if (error.status === 500 || error.code === '23514')
    return 'Sign up failed — check what you filled in, or try again later.';
  if (isUnreachable(error) || !error.message) return 'Sign up failed — check your connection.';
  if (error.status === 429) return TOO_MANY_ATTEMPTS_TEXT;
  return refusalText(error) ?? error.message;
}

/** Returns whether the last email of this kind was sent less than a minute ago. */
const isTooEarly = ({ message }: AuthFailure) => /only request this after/.test(message ?? '');

/**
 * Returns an error message if the user should try again later, else null. After a second request within a
 * minute, the first link is still on its way.
 */
export function resetRefusal(error: AuthFailure) {
  if (isUnreachable(error)) return 'No reset link was sent — check your connection.';
  return error.status === 429 && !isTooEarly(error) ? TOO_MANY_ATTEMPTS_TEXT : null;
}

export function passwordRefusal(error: AuthFailure) {
  if (isUnreachable(error)) return 'Could not update password — check your connection.';
  if (error.code === 'reauthentication_needed')
    return 'You signed in a while ago. Sign out, tap “Forgot password?” and open the new link.';
  return error.message || 'Could not update password. Try the reset link again.';
}

export function emailChangeRefusal(error: AuthFailure) {
  if (isUnreachable(error)) return 'No links were sent — check your connection.';
  if (error.status === 429) return isTooEarly(error) ? WAIT_A_MINUTE_TEXT : TOO_MANY_ATTEMPTS_TEXT;
  return /email/.test(error.code ?? '') || error.code === 'validation_failed'
    ? 'This email address can’t be used. Check the spelling.'
    : 'Your email was not changed. Sign out and in again, then try once more.';
}
