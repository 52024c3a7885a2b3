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
 * Remembers the user who has opened a recovery link, until they choose a new password. The link works only
 * once, so the page must ask again after a reload.
 */
export const pendingPasswordReset = {
  /**
   * Returns whether this user still has to choose a new password. Also compares the token of the link, if
   * given.
   */
  isFor(userId?: string, token?: string) {
    const [id, by] = browserStore.get(PENDING_RESET_KEY)?.split(' ') ?? [];
    return !!userId && id === userId && (!token || by === token);
  },
  set(userId: string | null, token = '') {
    if (userId) browserStore.set(PENDING_RESET_KEY, `${userId} ${token}`);
    else browserStore.remove(PENDING_RESET_KEY);
  },
};
