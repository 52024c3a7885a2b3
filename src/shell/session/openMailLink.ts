import { backendServices } from '../../core/backend/backendClient';
import { keptSession, signInChanges } from '../../core/backend/ownSession';
import { tell } from '../../core/tell';
import { type MailLink, unfinishedReset } from './mailLink';
import { isUnreachable, REMOVED, TOO_MANY } from './problems';

const WELCOME = {
  signup: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  email: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  magiclink: 'Your email is confirmed. Welcome to Dav Orozo! 🎉',
  email_change: 'Your new email is confirmed.',
} as const;

/** The same link opened in another tab may still wait for its answer. */
const TAPPED_TWICE_MS = 1000;

/** It has signed them in here before, and the new password is still to be chosen: that goes on. */
async function goesOn({ token_hash }: MailLink) {
  await new Promise((resolve) => setTimeout(resolve, TAPPED_TWICE_MS));
  const kept = await keptSession();
  if (!unfinishedReset.isOf(kept?.user.id, token_hash)) return false;
  signInChanges.tell('PASSWORD_RECOVERY', kept);
  return true;
}

/**
 * Signs in whoever came through a link of our mails; a recovery link then asks for a new password. Raises when the backend was
 * not reached: the link still works. Anybody can send on the link to an account of theirs, and read there what is written next.
 */
export async function openMailLink(link: MailLink) {
  const before = (await keptSession())?.user.id;
  const { data, error } = await backendServices()
    .then(({ auth }) => auth.verifyOtp(link))
    .catch((error) => ({ data: null, error }));
  const email = data?.user?.email;
  if (!error && before && data?.user && data.user.id !== before) {
    tell(`This link has signed you in as ${email}. If that isn't you, sign out.`, 'warning');
  } else if (!error) {
    const message = WELCOME[link.type as keyof typeof WELCOME];
    const account = !before && email && `You are signed in as ${email}.`;
    if (message || account) tell([message, account].filter(Boolean).join(' '), 'success');
  } else if (isUnreachable(error)) {
    throw error;
  } else if (error.status === 429) {
    tell(TOO_MANY, 'error');
  } else if (error.code === 'user_banned') {
    tell(REMOVED, 'error');
  } else if (link.type === 'recovery') {
    if (!(await goesOn(link)))
      tell(
        'This reset link has expired or was already used. Ask for a new one from the sign-in page.',
        'error',
      );
  } else if (link.type === 'magiclink') {
    // It was sent for an account that is open, and opened again or a day later.
    tell('This link has expired or was already used. Your account works without it.', 'info');
  } else {
    tell('This link has expired or was already used.', 'error');
  }
}
