import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';

const count = () =>
  callRead('readUnreadCounts', () => backendClient.rpc('unread_counts').single(), { attempts: 2 });

const SHARE_MS = 50;
let next: ReturnType<typeof count> | null = null;

/**
 * Returns the unread notifications and messages; undefined if the request fails. Badges that ask at the same
 * moment share one request.
 */
export function readUnreadCounts() {
  next ??= new Promise((resolve) => setTimeout(resolve, SHARE_MS)).then(() => {
    next = null;
    return count();
  });
  return next;
}
