import { hasFailedSince } from '../core/backend/backendClient';
import { requestsRecovered } from '../core/backend/connectionSignals';
import { onReconnect } from '../device/network/connection';
import { backStack } from '../ui/overlay/backStack';
import { pageHistory } from '../ui/overlay/pageHistory';
import { createStillWantedCheck } from './createStillWantedCheck';
import { deadLink } from './links/deadLink';
import type { AppLink } from './links/parseLink';
import { openEventById } from './openEventById';
import { openLinkedProfile } from './openLinkedProfile';
import { loadScreen, screenStack } from './screens';

/** Whether nobody has gone on from a page. The steps of the welcome come by themselves. */
function isStillOnPage(page: string) {
  const doors = screenStack.get();
  const isOpen = backStack.size > doors.length || doors.some(({ name }) => name !== 'tutorialSteps');
  return !isOpen && pageHistory.now().page === page;
}

/** Whoever follows another link meanwhile wants that one. */
let latestLink: AppLink | null = null;

/**
 * Opens over a page what a link leads to, and what the line keeps from being read once it is back: unless somebody has
 * gone on by then.
 */
export async function openWhenOnline(
  link: AppLink | null,
  page: string,
  isWanted = createStillWantedCheck(),
): Promise<boolean> {
  if (link?.to !== 'event' && link?.to !== 'profile') return false;
  latestLink = link;
  deadLink.close();
  const since = Date.now();
  const isRead = await (link.to === 'event'
    ? openEventById(link.id, isWanted, link.about, () => {
        if (isWanted()) deadLink.show('event');
      })
    : openLinkedProfile(link, isWanted));
  // Without its code it is closed again.
  const isOpen = isRead && (await loadScreen(link.to));
  if (isOpen || !(isRead || hasFailedSince(since)) || !isWanted()) return isOpen;
  const isStillWanted = () => latestLink === link && isStillOnPage(page);
  const retry = () => {
    for (const unsubscribe of unsubscribers) unsubscribe();
    if (isStillWanted()) void openWhenOnline(link, page, isStillWanted);
  };
  const unsubscribers = [onReconnect(retry), requestsRecovered.watch(retry)];
  return false;
}
