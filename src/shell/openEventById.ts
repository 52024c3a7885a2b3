import { isUuid } from '../core/text/sanitize';
import { showToast } from '../core/toast';
import { withSoftTimeout } from '../core/withTimeout';
import { FeedManager } from '../data/events/feeds/feedManager';
import { createStillWantedCheck } from './createStillWantedCheck';
import { isLinkId } from './links/parseLink';
import { type EventPart, openEvent } from './screens';

const readCachedEvent = (id: string) =>
  import('../data/events/cachedEvents').then((module) => module.getCachedEvent(id)).catch(() => undefined);

/**
 * Reads the event and opens its page, if that `isWanted` still; says so, and answers false, when there is none to show.
 */
export async function openEventById(
  id: string,
  isWanted = createStillWantedCheck(),
  about?: EventPart,
  onGone = () => showToast('This event was removed, or its page is closed for now.'),
): Promise<boolean> {
  if (!isLinkId(id)) return false;
  const reading = FeedManager.fetchSingle(id);
  const read = await withSoftTimeout(reading);
  const event = read === undefined ? ((await readCachedEvent(id)) ?? (await reading)) : read;
  if (event) return isWanted() && openEvent(event, about);
  // No event has an id of another form: the backend refuses to look for it.
  if (event === null || !isUuid(id)) onGone();
  else showToast('This event could not be opened. Check your connection and try again.', 'error');
  return false;
}
