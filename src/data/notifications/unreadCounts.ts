import { backendClient } from '../../core/backend/backendClient';
import { readWithRetry } from '../../core/backend/requests';

const count = () => readWithRetry('readUnread', () => backendClient.rpc('unread_counts').single());

let next: ReturnType<typeof count> | null = null;

/**
 * How many notices and messages wait for the signed-in person; undefined when they could not be counted. The badges ask
 * in the same moment, and share one answer.
 */
export function readUnreadCounts() {
  next ??= new Promise((resolve) => setTimeout(resolve)).then(() => {
    next = null;
    return count();
  });
  return next;
}
