import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { EVENT_WITH_AUTHOR } from '../records';
import { normalizeEvent } from './normalizeEvent';

const MOST = 30;

/** What somebody has posted and not called off, the latest first; undefined when it could not be read. */
export async function readPostedBy(userId: string) {
  const rows = await callRead('readPostedBy', () =>
    backendClient
      .from('events')
      .select(EVENT_WITH_AUTHOR)
      .eq('author_id', userId)
      .is('deleted_at', null)
      .neq('status', 'cancelled')
      .order('created_at', { ascending: false })
      .limit(MOST),
  );
  return rows?.map((row) => normalizeEvent(row));
}
