import { browserStore } from '../../core/store/browserStore';
import type { MailLink } from './mailLink';

export type { MailLink };

const TYPES: MailLink['type'][] = ['recovery', 'signup', 'email', 'email_change', 'invite', 'magiclink'];

/**
 * Returns the one-time token of an email link and removes it from the URL, so that it isn't shared by
 * accident. These links have a path that phones don't open in the app.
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

/**
 * A recovery link works only once. After a reload, the page must still ask this user for a new password, but
 * no one else.
 */
export const pendingPasswordReset = {
  /** Compares the token of the link too, if given. */
  isOf(userId?: string, token?: string) {
    const [id, by] = browserStore.get(PENDING_RESET_KEY)?.split(' ') ?? [];
    return !!userId && id === userId && (!token || by === token);
  },
  note(userId: string | null, token = '') {
    if (userId) browserStore.set(PENDING_RESET_KEY, `${userId} ${token}`);
    else browserStore.remove(PENDING_RESET_KEY);
  },
};
