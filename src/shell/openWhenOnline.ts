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

/**
 * Returns whether the user is still on the page. The welcome tutorial opens by itself, so it doesn't count.
 */
function isStillOnPage(page: string) {
  const screens = screenStack.get();
  const isOpen = backStack.size > screens.length || screens.some(({ name }) => name !== 'tutorialSteps');
  return !isOpen && pageHistory.now().page === page;
}

/** The latest link to open. It replaces an earlier one that still waits for a connection. */
let latestLink: AppLink | null = null;

/**
 * Opens the target of a link above a page. Without a connection, retries once it is back, unless the user has
 * navigated on.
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
    ? openEventById(link.id, isWanted, link.targetSection, () => {
        if (isWanted()) deadLink.show('event');
      })
    : openLinkedProfile(link, isWanted));
  // A screen whose code fails to load is closed again.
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
