import { shortBreak } from '../core/backend/backAgain';
import { hasBroken } from '../core/backend/backendClient';
import { whenBack } from '../device/network/connection';
import { backStack } from '../ui/overlay/backStack';
import { pageHistory } from '../ui/overlay/pageHistory';
import { fetchDoor, openDoors } from './doors';
import { deadLink } from './links/deadLink';
import type { Link } from './links/readLink';
import { openEventById } from './openEventById';
import { openPerson } from './openPerson';
import { stillWaits } from './stillWaits';

/** Whether nobody has gone on from a page. The steps of the welcome come by themselves. */
function isLeftAlone(page: string) {
  const doors = openDoors.get();
  const isOpen = backStack.size > doors.length || doors.some(({ name }) => name !== 'tutorialSteps');
  return !isOpen && pageHistory.now().page === page;
}

/** Whoever follows another link meanwhile wants that one. */
let latest: Link | null = null;

/**
 * Opens over a page what a link leads to, and what the line keeps from being read once it is back: unless somebody has
 * gone on by then.
 */
export async function openAtLast(link: Link | null, page: string, isWanted = stillWaits()): Promise<boolean> {
  if (link?.to !== 'event' && link?.to !== 'profile') return false;
  latest = link;
  deadLink.close();
  const since = Date.now();
  const isRead = await (link.to === 'event'
    ? openEventById(link.id, isWanted, link.about, () => {
        if (isWanted()) deadLink.show('event');
      })
    : openPerson(link, isWanted));
  // Without its code it is closed again.
  const isOpen = isRead && (await fetchDoor(link.to));
  if (isOpen || !(isRead || hasBroken(since)) || !isWanted()) return isOpen;
  const isStillWanted = () => latest === link && isLeftAlone(page);
  const again = () => {
    for (const end of ends) end();
    if (isStillWanted()) void openAtLast(link, page, isStillWanted);
  };
  const ends = [whenBack(again), shortBreak.watch(again)];
  return false;
}
