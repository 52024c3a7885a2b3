import { tell } from '../core/tell';
import { isUuid } from '../core/text/cleaning';
import { soon } from '../core/withTimeout';
import { FeedManager } from '../data/events/feeds/feedManager';
import { type EventPart, openEvent } from './doors';
import { isLinkId } from './links/readLink';
import { stillWaits } from './stillWaits';

const keptEvent = (id: string) =>
  import('../data/events/keptEvents').then((kept) => kept.keptEvent(id)).catch(() => undefined);

/**
 * Reads the event and opens its page, if that `isWanted` still; says so, and answers false, when there is none to show.
 */
export async function openEventById(
  id: string,
  isWanted = stillWaits(),
  about?: EventPart,
  onGone = () => tell('This event was removed, or its page is closed for now.'),
): Promise<boolean> {
  if (!isLinkId(id)) return false;
  const reading = FeedManager.fetchSingle(id);
  const read = await soon(reading);
  const event = read === undefined ? ((await keptEvent(id)) ?? (await reading)) : read;
  if (event) return isWanted() && openEvent(event, about);
  // No event has an id of another form: the backend refuses to look for it.
  if (event === null || !isUuid(id)) onGone();
  else tell('This event could not be opened. Check your connection and try again.', 'error');
  return false;
}
