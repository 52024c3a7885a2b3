import { backendServices } from '../../core/backend/backendClient';
import { authChanges, getStoredSession } from '../../core/backend/ownSession';
import { showToast } from '../../core/toast';
import { ACCOUNT_REMOVED_TEXT, isUnreachable, TOO_MANY_ATTEMPTS_TEXT } from './authErrors';
import { confirmEmailChange, refreshSession } from './emailChange';
import { type MailLink, pendingPasswordReset } from './mailLink';

const SUCCESS_TEXTS = {
  signup: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  email: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  magiclink: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
} as const;

/** Another tab may have opened the same link and still wait for the response. */
const OTHER_TAB_DELAY_MS = 1000;

/**
 * Asks for the missing new password if this link has already signed the user in on this device. Returns false
 * otherwise.
 */
async function resumePasswordReset({ token_hash }: MailLink) {
  await new Promise((resolve) => setTimeout(resolve, OTHER_TAB_DELAY_MS));
  const session = await getStoredSession();
  if (!pendingPasswordReset.isFor(session?.user.id, token_hash)) return false;
  authChanges.emit('PASSWORD_RECOVERY', session);
  return true;
}

/** Confirms a new email address. Doesn't sign in, because a stranger may read the old mailbox. */
async function openEmailChangeLink({ token_hash }: MailLink) {
  const isChanged = await confirmEmailChange(token_hash);
  if (isChanged === null) return showToast('This link has expired or was already used.', 'error');
  if (!isChanged)
    return showToast('Confirmed. Now open the link in the email to your other address.', 'info', 8000);
  showToast('Your new email is confirmed.', 'success');
  await refreshSession();
}

/**
 * Signs the user in with an email link. Recovery links then ask for a new password. Throws if the backend
 * can't be reached, because the link still works.
 *
 * Names the account if it changes: an attacker could send a link to their own account and read what the user
 * writes there.
 */
export async function openMailLink(link: MailLink) {
  if (link.type === 'email_change') return openEmailChangeLink(link);
  const previousUserId = (await getStoredSession())?.user.id;
  const { data, error } = await backendServices()
    .then(({ auth }) => auth.verifyOtp(link))
    .catch((error) => ({ data: null, error }));
  const email = data?.user?.email;
  if (!error && previousUserId && data?.user && data.user.id !== previousUserId) {
    showToast(`This link has signed you in as ${email}. If that isn't you, sign out.`, 'warning');
  } else if (!error) {
    const message = SUCCESS_TEXTS[link.type as keyof typeof SUCCESS_TEXTS];
    const account = !previousUserId && email && `You are signed in as ${email}.`;
    if (message || account) showToast([message, account].filter(Boolean).join(' '), 'success');
  } else if (isUnreachable(error)) {
    throw error;
  } else if (error.status === 429) {
    showToast(TOO_MANY_ATTEMPTS_TEXT, 'error');
  } else if (error.code === 'user_banned') {
    showToast(ACCOUNT_REMOVED_TEXT, 'error');
  } else if (link.type === 'recovery') {
    if (!(await resumePasswordReset(link)))
      showToast(
        'This reset link has expired or was already used. Ask for a new one from the sign-in page.',
        'error',
      );
  } else if (link.type === 'magiclink') {
    // The account is already active. The link was opened twice or a day later.
    showToast('This link has expired or was already used. Your account works without it.', 'info');
  } else {
    showToast('This link has expired or was already used.', 'error');
  }
}
