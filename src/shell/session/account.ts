import type { User } from '@supabase/supabase-js';
import { backendClient, backendServices } from '../../core/backend/backendClient';
import { callRead, twice } from '../../core/backend/requests';
import { SecurityService } from '../../core/backend/security';
import { track } from '../../core/backend/usage';
import { APP_WEB_URL } from '../../core/settings/settings';
import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { HOUR } from '../../core/time/time';
import { outdated } from '../../data/kit/outdated';
import { UserManager } from '../../data/people/userManager';
import { type Birthday, cleanUsername, isUsername, TERMS_VERSION, USERNAME_RULE } from './accountRules';
import { isKnownEmail, isUnreachable, resetRefusal, signInRefusal, signUpRefusal } from './problems';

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

const noted = (type: string, userId: string | null = null) =>
  void SecurityService.logSecurityEvent(userId, type);

/** A look-up that fails stops nobody: the backend decides when the account is made. */
export const isTaken = (username: string) =>
  callRead('account.isTaken', () => backendClient.rpc('username_taken', { p_username: username }), false);

/** What to tell when it did not work; null when the person is in. */
export async function signIn(email: string, password: string): Promise<string | null> {
  const { data, error } = await backendServices()
    .then(({ auth }) => auth.signInWithPassword({ email: email.trim(), password }))
    .catch((error) => ({ data: null, error }));
  if (error) {
    if (!isUnreachable(error)) noted('AUTH_SIGNIN_FAILED');
    return signInRefusal(error);
  }
  noted('AUTH_SIGNIN_SUCCESS', data?.user?.id);
  return null;
}

/** What to tell when no link was sent. It never says whether the address has an account. */
export async function askForReset(email: string): Promise<string | null> {
  const { error } = await backendServices()
    .then(({ auth }) => auth.resetPasswordForEmail(email.trim(), { redirectTo: APP_WEB_URL || undefined }))
    .catch((error) => ({ error }));
  return error && resetRefusal(error);
}

export interface MadeAccount {
  userId: string;
  signedIn: boolean;
  /** The username that the person got: another one when somebody was quicker. */
  handle: string;
  /** A mail to confirm the address is on its way. */
  isMailed: boolean;
}

/** The backend mails by itself only when it wants the address confirmed before the first sign-in. */
async function askForConfirmation(email: string) {
  const options = { shouldCreateUser: false, emailRedirectTo: APP_WEB_URL || undefined };
  const { error } = await backendServices()
    .then(({ auth }) => auth.signInWithOtp({ email, options }))
    .catch((error) => ({ error }));
  return !error;
}

/** The address whose sign-up got no answer, also when the app has ended since: its account may be there. */
const UNANSWERED = 'zuzez_unanswered_sign_up';
/** Then its name is taken by the person themselves. */
export const mayBeMade = async (email: string) => email.trim() === (await storage.get(UNANSWERED));

type Sent = { username: string; display_name: string };

/** What was filled in since the last try, and no blank over it; an account that was there long before stays as it is. */
async function storeSince(user: User, { username, display_name: name, ...about }: Sent) {
  if (Date.parse(user.last_sign_in_at ?? '') - Date.parse(user.created_at) > HOUR) return;
  const sent = Object.entries({ ...about, display_name: name === username ? null : name });
  const filled = Object.fromEntries(sent.filter(([, value]) => value !== null && String(value) !== ''));
  if (!(await UserManager.updateProfile(user.id, filled)))
    tell(
      'Your name, city and birthday may be missing. Look at your profile once you are connected.',
      'warning',
      8000,
    );
}

async function makeAccount(email: string, password: string, options: { data: Sent }) {
  const isAgain = await mayBeMade(email);
  try {
    const { auth } = await backendServices();
    await storage.set(UNANSWERED, email);
    const answer = await auth.signUp({ email, password, options });
    // Made by the last try, it is theirs.
    if (isAgain && isKnownEmail(answer.error ?? {})) {
      const own = await auth.signInWithPassword({ email, password });
      if (!own.error) {
        await storage.remove(UNANSWERED);
        await storeSince(own.data.user, options.data);
      }
      if (!own.error || isUnreachable(own.error)) return own;
    }
    if (!answer.error || !(isAgain || isUnreachable(answer.error))) await storage.remove(UNANSWERED);
    return answer;
  } catch (error) {
    return { data: null, error: error as Error };
  }
}

/** The profile is made with the account, out of what is sent here, also while the e-mail waits to be confirmed. */
export async function signUp(
  account: NewAccount,
): Promise<MadeAccount | { problem: string; isKnown: boolean }> {
  const username = cleanUsername(account.username);
  const email = account.email.trim();
  const city = account.city.trim();
  const profile = {
    username,
    display_name: account.name.trim() || username,
    city: city || null,
    gender: account.gender || null,
    birth_date: account.birth_date,
    birth_year: account.birth_year,
    interests: account.interests,
    wants_email: account.wantsEmail,
    confirm_later: account.confirmLater,
    terms_version: TERMS_VERSION,
  };
  // The sign-in server gives no reasons, so the database is asked first. An answer that fails to come decides nothing.
  const asked = await backendClient.rpc('check_sign_up', { p_data: profile });
  const refusal = asked.error && { ...asked.error, status: asked.status };
  const options = { emailRedirectTo: APP_WEB_URL || undefined, data: profile };
  const { data, error } =
    refusal && !isUnreachable(refusal)
      ? { data: null, error: refusal }
      : await makeAccount(email, account.password, options);
  if (error || !data?.user) {
    if (error && !isUnreachable(error)) noted('AUTH_SIGNUP_FAILED');
    return { problem: signUpRefusal(error ?? {}), isKnown: isKnownEmail(error ?? {}) };
  }
  const { id } = data.user;
  noted('AUTH_SIGNUP_SUCCESS', id);
  track('signup', { hasCity: city !== '', interests: account.interests.length });
  const signedIn = data.session !== null;
  const [row, isMailed] = await Promise.all([
    callRead('account.handle', () =>
      backendClient.from('profiles').select('username').eq('id', id).maybeSingle(),
    ),
    !signedIn || askForConfirmation(email),
  ]);
  return { userId: id, signedIn, handle: row?.username ?? username, isMailed };
}

/** What to tell when the username could not be had; null when it is theirs. */
export async function changeHandle(userId: string, typed: string): Promise<string | null> {
  if (!isUsername(typed)) return USERNAME_RULE;
  const username = cleanUsername(typed);
  const { error } = await twice(() =>
    backendClient.rpc('update_username', { p_user_id: userId, p_username: username }),
  );
  if (!error) {
    outdated('profile', { userId });
    return null;
  }
  return error.code === '23505'
    ? `@${username} is taken — try another username.`
    : 'Could not save your username — check your connection.';
}
