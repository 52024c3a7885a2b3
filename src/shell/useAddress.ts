import { useEffect, useEffectEvent } from 'react';
import { shortBreak } from '../core/backend/backAgain';
import { hasBroken } from '../core/backend/backendClient';
import { whenBack } from '../device/connection';
import { backStack } from '../ui/overlay/backStack';
import { type Place, pageHistory } from '../ui/overlay/pageHistory';
import { HOME, sheetAddress, tabAddress, tabAt } from './address';
import { fetchDoor, openDoors } from './doors';
import { type Link, readLink } from './links/readLink';
import { openEventById } from './openEventById';
import { openPerson } from './openPerson';
import { TABS, type TabKey } from './tabs';
import type { Navigation } from './useNavigation';

/** The page below the sheet that a link opens. */
const PAGE_OF: Record<Link['to'], string> = {
  event: tabAddress(HOME),
  join: tabAddress(HOME),
  reel: tabAddress('reels'),
  profile: tabAddress('profile'),
};

const titleOf = (tab: TabKey) => `${TABS.find(({ key }) => key === tab)?.label} · Dav Orozo`;

/** The page that an address stands for: of a link, the one below what it opens. */
function pageOf(address: string) {
  const link = readLink(address);
  return link ? PAGE_OF[link.to] : tabAddress(tabAt(address) ?? HOME);
}

export const tabAtStart = () => tabAt(pageOf(pageHistory.now().page)) ?? HOME;

/** Whether nobody has gone on from a page. The steps of the welcome come by themselves. */
function isLeftAlone(page: string) {
  const doors = openDoors.get();
  const isOpen = backStack.size > doors.length || doors.some(({ name }) => name !== 'tutorialSteps');
  return !isOpen && pageHistory.now().page === page;
}

/**
 * Opens over a page what a link leads to, and what the line keeps from being read once it is back: unless somebody has
 * gone on by then.
 */
async function openAtLast(link: Link | null, page: string, isWanted?: () => boolean): Promise<boolean> {
  if (link?.to !== 'event' && link?.to !== 'profile') return false;
  const since = Date.now();
  const isRead = await (link.to === 'event' ? openEventById(link.id, isWanted) : openPerson(link, isWanted));
  // Without its code it is closed again.
  const isOpen = isRead && (await fetchDoor(link.to));
  if (isOpen || !(isRead || hasBroken(since))) return isOpen;
  const isStillWanted = () => isLeftAlone(page);
  const again = () => {
    for (const end of ends) end();
    if (isStillWanted()) void openAtLast(link, page, isStillWanted);
  };
  const ends = [whenBack(again), shortBreak.watch(again)];
  return false;
}

/** Opens again what lay on the page, without leaving it. */
async function reopen({ page, sheet }: Place) {
  const isOpen = await openAtLast(readLink(sheet), page);
  if (!isOpen) pageHistory.leaveSheet();
  return isOpen;
}

/**
 * In a browser the address says what is open, and going back and forth goes through it. `onNoEvent`: the event that it
 * named at the start could not be opened.
 */
export function useAddress({ tab, show, openLink }: Navigation, onNoEvent: () => void) {
  const go = useEffectEvent((place: Place) => {
    show(tabAt(place.page) ?? HOME);
    if (place.sheet) void reopen(place).then((isOpen) => isOpen || onNoEvent());
  });

  const enter = useEffectEvent((place: Place) => {
    if (place.sheet) return go(place);
    const link = readLink(place.page);
    const page = pageOf(place.page);
    pageHistory.replace(page);
    if (link?.to === 'reel' || link?.to === 'join') openLink(link);
    else if (link) void openAtLast(link, page).then((isOpen) => isOpen || onNoEvent());
  });

  useEffect(() => {
    const place = pageHistory.start((moved) => go(moved));
    if (place) enter(place);
    const name = () => pageHistory.nameSheet(sheetAddress());
    const end = openDoors.watch(name);
    return () => {
      end();
      pageHistory.stop();
    };
  }, []);

  const visit = useEffectEvent(() => pageHistory.visit(tabAddress(tab), titleOf(tab)));
  useEffect(() => visit(), [tab]);
}
