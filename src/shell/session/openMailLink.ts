import { backendServices } from '../../core/backend/backendClient';
import { authChanges, getStoredSession } from '../../core/backend/ownSession';
import { showToast } from '../../core/toast';
import { ACCOUNT_REMOVED_TEXT, isUnreachable, TOO_MANY_ATTEMPTS_TEXT } from './authErrors';
import { type MailLink, pendingPasswordReset } from './mailLink';

const SUCCESS_TEXTS = {
  signup: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  email: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  magiclink: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  email_change: 'Your new email is confirmed.',
} as const;

/** The same link opened in another tab may still wait for its answer. */
const OTHER_TAB_DELAY_MS = 1000;

/** It has signed them in here before, and the new password is still to be chosen: that goes on. */
async function resumePasswordReset({ token_hash }: MailLink) {
  await new Promise((resolve) => setTimeout(resolve, OTHER_TAB_DELAY_MS));
  const session = await getStoredSession();
  if (!pendingPasswordReset.isOf(session?.user.id, token_hash)) return false;
  authChanges.emit('PASSWORD_RECOVERY', session);
  return true;
}

/**
 * Signs in whoever came through a link of our mails; a recovery link then asks for a new password. Raises when the backend was
 * not reached: the link still works. Anybody can send on the link to an account of theirs, and read there what is written next.
 */
export async function openMailLink(link: MailLink) {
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
    // It was sent for an account that is open, and opened again or a day later.
    showToast('This link has expired or was already used. Your account works without it.', 'info');
  } else {
    showToast('This link has expired or was already used.', 'error');
  }
}
