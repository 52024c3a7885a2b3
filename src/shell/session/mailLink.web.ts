import { browserStore } from '../../core/store/browserStore';
import type { MailLink } from './mailLink';

export type { MailLink };

const TYPES: MailLink['type'][] = ['recovery', 'signup', 'email', 'email_change', 'invite', 'magiclink'];

/**
 * The one-time token of a link from one of our mails; it leaves the address, so that nobody shares it. Such links have
 * a path of their own: phones open the others in the app.
 */
export function takeMailLink(): MailLink | null {
  const address = new URL(location.href);
  const token = address.searchParams.get('token_hash');
  const type = TYPES.find((knownType) => knownType === address.searchParams.get('type'));
  if (!token) return null;
  address.pathname = '/';
  address.searchParams.delete('token_hash');
  address.searchParams.delete('type');
  history.replaceState(history.state, '', address);
  return type ? { token_hash: token, type } : null;
}

const PENDING_RESET_KEY = 'zuzez_password_reset';

/** The link works once: a page that is closed or loaded anew in between still asks for the password, and nobody else for theirs. */
export const pendingPasswordReset = {
  /** By this link, if one is named. */
  isOf(userId?: string, token?: string) {
    const [id, by] = browserStore.get(PENDING_RESET_KEY)?.split(' ') ?? [];
    return !!userId && id === userId && (!token || by === token);
  },
  note(userId: string | null, token = '') {
    if (userId) browserStore.set(PENDING_RESET_KEY, `${userId} ${token}`);
    else browserStore.remove(PENDING_RESET_KEY);
  },
};
