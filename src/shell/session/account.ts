import type { User } from '@supabase/supabase-js';
import { backendClient, backendServices } from '../../core/backend/backendClient';
import { callRead, refusalText, retryOnce } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { track } from '../../core/backend/usage';
import { cityOfLocation } from '../../core/cityOfLocation';
import { APP_WEB_URL } from '../../core/settings/settings';
import { storage } from '../../core/store/storage';
import { HOUR_MS } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { invalidate } from '../../data/kit/invalidate';
import { UserManager } from '../../data/people/userManager';
import {
  type Birthday,
  isValidUsername,
  normalizeUsername,
  TERMS_VERSION,
  USERNAME_RULE,
} from './accountRules';
import { isKnownEmail, isUnreachable, resetRefusal, signInRefusal, signUpRefusal } from './authErrors';

export interface NewAccount extends Birthday {
  username: string;
  email: string;
  password: string;
  name: string;
  city: string;
  gender: string;
  interests: string[];
  wantsEmail: boolean;
  confirmLater: boolean;
}

const logAuthEvent = (type: string, userId: string | null = null) =>
  void SecurityService.logSecurityEvent(userId, type);

/**
 * Returns whether the username is taken; false if the request fails, because the backend checks again when
 * the account is created.
 */
export const isUsernameTaken = (username: string) =>
  callRead('account.isUsernameTaken', () => backendClient.rpc('username_taken', { p_username: username }), {
    fallback: false,
  });

/** Signs the user in. Returns an error message, or null on success. */
export async function signIn(email: string, password: string): Promise<string | null> {
  const { data, error } = await backendServices()
    .then(({ auth }) => auth.signInWithPassword({ email: email.trim(), password }))
    .catch((error) => ({ data: null, error }));
  if (error) {
    if (!isUnreachable(error)) logAuthEvent('AUTH_SIGNIN_FAILED');
    return signInRefusal(error);
  }
  logAuthEvent('AUTH_SIGNIN_SUCCESS', data?.user?.id);
  return null;
}

/**
 * Requests an email with a reset link. Returns an error message if none was sent, but never reveals whether
 * the address has an account.
 */
export async function requestPasswordReset(email: string): Promise<string | null> {
  const { error } = await backendServices()
    .then(({ auth }) => auth.resetPasswordForEmail(email.trim(), { redirectTo: APP_WEB_URL || undefined }))
    .catch((error) => ({ error }));
  return error && resetRefusal(error);
}

export interface CreatedAccount {
  userId: string;
  signedIn: boolean;
  /** The username of the new account. Another user may have taken the requested one. */
  handle: string;
  /** A confirmation email is on its way. */
  isMailed: boolean;
}

/**
 * Requests a confirmation email. The backend sends it by itself only if the address must be confirmed before
 * the first sign-in.
 */
async function requestConfirmationEmail(email: string) {
  const options = { shouldCreateUser: false, emailRedirectTo: APP_WEB_URL || undefined };
  const { error } = await backendServices()
    .then(({ auth }) => auth.signInWithOtp({ email, options }))
    .catch((error) => ({ error }));
  return !error;
}

/** Storage key of the email whose sign-up got no response. Its account may exist. */
const UNCONFIRMED_SIGN_UP_KEY = 'zuzez_unanswered_sign_up';
/**
 * Returns whether an earlier sign-up with this email may have created an account, which then owns the
 * username.
 */
export const mayHaveAccount = async (email: string) =>
  email.trim() === (await storage.get(UNCONFIRMED_SIGN_UP_KEY));

type SignUpData = { username: string; display_name: string };

/**
 * Stores what the user has entered since the first attempt, except empty fields. Much older accounts stay
 * unchanged.
 */
async function updateRetriedProfile(
  user: User,
  { username, display_name: name, ...otherFields }: SignUpData,
) {
  if (Date.parse(user.last_sign_in_at ?? '') - Date.parse(user.created_at) > HOUR_MS) return;
  const fields = Object.entries({ ...otherFields, display_name: name === username ? null : name });
  const nonEmptyFields = Object.fromEntries(
    fields.filter(([, value]) => value !== null && String(value) !== ''),
  );
  if (!(await UserManager.updateProfile(user.id, nonEmptyFields)))
    showToast(
      'Your name, city and birthday may be missing. Look at your profile once you are connected.',
      'warning',
      8000,
    );
}

async function createAccount(email: string, password: string, options: { data: SignUpData }) {
  const isRetry = await mayHaveAccount(email);
  try {
    const { auth } = await backendServices();
    await storage.set(UNCONFIRMED_SIGN_UP_KEY, email);
    const response = await auth.signUp({ email, password, options });
    // The first attempt has created the account, so sign in.
    if (isRetry && isKnownEmail(response.error ?? {})) {
      const signInResponse = await auth.signInWithPassword({ email, password });
      if (!signInResponse.error) {
        await storage.remove(UNCONFIRMED_SIGN_UP_KEY);
        await updateRetriedProfile(signInResponse.data.user, options.data);
      }
      if (!signInResponse.error || isUnreachable(signInResponse.error)) return signInResponse;
    }
    if (!response.error || !(isRetry || isUnreachable(response.error)))
      await storage.remove(UNCONFIRMED_SIGN_UP_KEY);
    return response;
  } catch (error) {
    return { data: null, error: error as Error };
  }
}

/**
 * Creates the account. The database creates the profile from this data at once, even if the email isn't
 * confirmed yet.
 */
export async function signUp(
  account: NewAccount,
): Promise<CreatedAccount | { problem: string; isKnown: boolean }> {
  const username = normalizeUsername(account.username);
  const email = account.email.trim();
  const city = account.city.trim();
  const profile = {
    username,
    display_name: account.name.trim() || username,
    location: city || null,
    city: cityOfLocation(city),
    gender: account.gender || null,
    birth_date: account.birth_date,
    birth_year: account.birth_year,
    interests: account.interests,
    wants_email: account.wantsEmail,
    confirm_later: account.confirmLater,
    terms_version: TERMS_VERSION,
  };
  // The auth server gives no reasons for a refusal, so ask the database first. If this request fails,
  // continue.
  const checkResponse = await backendClient.rpc('check_sign_up', { p_data: profile });
  const refusal = checkResponse.error && { ...checkResponse.error, status: checkResponse.status };
  const options = { emailRedirectTo: APP_WEB_URL || undefined, data: profile };
  const { data, error } =
    refusal && !isUnreachable(refusal)
      ? { data: null, error: refusal }
      : await createAccount(email, account.password, options);
  if (error || !data?.user) {
    if (error && !isUnreachable(error)) logAuthEvent('AUTH_SIGNUP_FAILED');
    return { problem: signUpRefusal(error ?? {}), isKnown: isKnownEmail(error ?? {}) };
  }
  const { id } = data.user;
  logAuthEvent('AUTH_SIGNUP_SUCCESS', id);
  track('signup', { hasCity: city !== '', interests: account.interests.length });
  const signedIn = data.session !== null;
  const [row, isMailed] = await Promise.all([
    callRead('account.handle', () =>
      backendClient.from('profiles').select('username').eq('id', id).maybeSingle(),
    ),
    !signedIn || requestConfirmationEmail(email),
  ]);
  return { userId: id, signedIn, handle: row?.username ?? username, isMailed };
}

/** Changes the username. Returns an error message, or null on success. */
export async function changeUsername(userId: string, input: string): Promise<string | null> {
  if (!isValidUsername(input)) return USERNAME_RULE;
  const username = normalizeUsername(input);
  const { error } = await retryOnce(() =>
    backendClient.rpc('update_username', { p_user_id: userId, p_username: username }),
  );
  if (!error) {
    invalidate('profile', { userId });
    return null;
  }
  return error.code === '23505'
    ? `@${username} is taken — try another username.`
    : (refusalText(error) ?? 'Could not save your username — check your connection.');
}
