import { FeedManager } from '../data/feedManager';
import { openEvent } from './doors';
import { isLinkId } from './links/readLink';

/** Reads the event and opens its page; answers false when there is none to show. */
export async function openEventById(id: string): Promise<boolean> {
  if (!isLinkId(id)) return false;
  const event = await FeedManager.fetchSingle(id);
  return !!event && openEvent(event);
}
