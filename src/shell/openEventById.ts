import { isUuid } from '../core/text/sanitize';
import { showToast } from '../core/toast';
import { withSoftTimeout } from '../core/withTimeout';
import { FeedManager } from '../data/events/feeds/feedManager';
import { createStillWantedCheck } from './createStillWantedCheck';
import { isLinkId } from './links/parseLink';
import { openEvent, type TargetSection } from './screens';

const readCachedEvent = (id: string) =>
  import('../data/events/cachedEvents').then((module) => module.getCachedEvent(id)).catch(() => undefined);

/**
 * Reads an event and opens its page, unless `isStillWanted()` is false by then. Shows a message if the event
 * can't be read. Returns whether the page was opened.
 */
export async function openEventById(
  id: string,
  isStillWanted = createStillWantedCheck(),
  targetSection?: TargetSection,
  onRemoved = () => showToast('This event was removed, or its page is closed for now.'),
): Promise<boolean> {
  if (!isLinkId(id)) return false;
  const reading = FeedManager.fetchSingle(id);
  const read = await withSoftTimeout(reading);
  const event = read === undefined ? ((await readCachedEvent(id)) ?? (await reading)) : read;
  if (event) return isStillWanted() && openEvent(event, targetSection);
  // All event ids are UUIDs. The backend rejects other values with an error instead of "not found".
  if (event === null || !isUuid(id)) onRemoved();
  else showToast('This event could not be opened. Check your connection and try again.', 'error');
  return false;
}
