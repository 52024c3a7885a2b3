import { refusalText } from '../../data/kit/refusal';

interface Problem {
  name?: string;
  message?: string;
  status?: number;
  code?: string;
}

/** The backend did not answer, or is in trouble itself: nothing was decided. */
export const isUnreachable = ({ name, status }: Problem) =>
  name === 'AuthRetryableFetchError' || !status || status >= 500;

export function signInRefusal(error: Problem) {
  if (isUnreachable(error)) return 'Sign in failed — check your connection.';
  if (error.code === 'email_not_confirmed')
    return 'Confirm your email first — the link is in your inbox. “Forgot password?” sends a new one.';
  if (error.code === 'user_banned') return 'This account was removed by our moderators.';
  if (error.status === 429) return 'Too many tries — wait a few minutes, then try again.';
  return 'Incorrect email or password. Please try again.';
}

/** The backend says so itself, unless it wants addresses confirmed before the first sign-in. */
export const isKnownEmail = ({ code }: Problem) => code === 'user_already_exists' || code === 'email_exists';

export function signUpRefusal(error: Problem) {
  if (isKnownEmail(error)) return 'This email already has an account.';
  // The database refuses what was filled in, and the sign-in server (500) doesn't say why.
  if (error.status === 500 || error.code === '23514')
    return 'Sign up failed — check what you filled in, or try again later.';
  if (isUnreachable(error) || !error.message) return 'Sign up failed — check your connection.';
  return refusalText(error) ?? error.message;
}

export function passwordRefusal(error: Problem) {
  if (isUnreachable(error)) return 'Could not update password — check your connection.';
  if (error.code === 'reauthentication_needed')
    return 'You signed in a while ago. Ask for a new reset link and open it.';
  return error.message || 'Could not update password. Try the reset link again.';
}
