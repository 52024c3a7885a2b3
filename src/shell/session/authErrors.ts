import { refusalText } from '../../data/kit/refusal';

interface AuthFailure {
  name?: string;
  message?: string;
  status?: number;
  code?: string;
}

/** The backend did not answer, or is in trouble itself: nothing was decided. */
export const isUnreachable = ({ name, status }: AuthFailure) =>
  name === 'AuthRetryableFetchError' || !status || status >= 500;

/** One address serves a whole party: the platform counts the tries of all of them. */
export const TOO_MANY_ATTEMPTS_TEXT = 'Too many tries — wait a few minutes, then try again.';

export const ACCOUNT_REMOVED_TEXT = 'This account was removed by our moderators.';

export function signInRefusal(error: AuthFailure) {
  if (isUnreachable(error)) return 'Sign in failed — check your connection.';
  if (error.code === 'email_not_confirmed')
    return 'Confirm your email first — the link is in your inbox. “Forgot password?” sends a new one.';
  if (error.code === 'user_banned') return ACCOUNT_REMOVED_TEXT;
  if (error.status === 429) return TOO_MANY_ATTEMPTS_TEXT;
  return 'Incorrect email or password. Please try again.';
}

/** The backend says so itself, unless it wants addresses confirmed before the first sign-in. */
export const isKnownEmail = ({ code }: AuthFailure) =>
  code === 'user_already_exists' || code === 'email_exists';

export function signUpRefusal(error: AuthFailure) {
  if (isKnownEmail(error)) return 'This email already has an account.';
  // The database refuses what was filled in, and the sign-in server (500) doesn't say why.
  if (error.status === 500 || error.code === '23514')
    return 'Sign up failed — check what you filled in, or try again later.';
  if (isUnreachable(error) || !error.message) return 'Sign up failed — check your connection.';
  if (error.status === 429) return TOO_MANY_ATTEMPTS_TEXT;
  return refusalText(error) ?? error.message;
}

/** Null also when a link was asked for less than a minute ago, which is refused: that one is on its way. */
export function resetRefusal(error: AuthFailure) {
  if (isUnreachable(error)) return 'No reset link was sent — check your connection.';
  return error.status === 429 && !/only request this after/.test(error.message ?? '')
    ? TOO_MANY_ATTEMPTS_TEXT
    : null;
}

export function passwordRefusal(error: AuthFailure) {
  if (isUnreachable(error)) return 'Could not update password — check your connection.';
  if (error.code === 'reauthentication_needed')
    return 'You signed in a while ago. Sign out, tap “Forgot password?” and open the new link.';
  return error.message || 'Could not update password. Try the reset link again.';
}
