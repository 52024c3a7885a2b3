import { useEffect, useEffectEvent } from 'react';
import { shortBreak } from '../core/backend/backAgain';
import { hasBroken } from '../core/backend/backendClient';
import { whenBack } from '../device/connection';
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

/** Opens what a link leads to, and what the line keeps from being read once it is back: unless somebody has gone on by then. */
async function openAtLast(name: 'event' | 'profile', open: () => Promise<boolean>): Promise<boolean> {
  const page = PAGE_OF[name];
  const since = Date.now();
  const isRead = await open();
  // Without its code it is closed again.
  const isOpen = isRead && (await fetchDoor(name));
  if (isOpen || !(isRead || hasBroken(since))) return isOpen;
  const again = () => {
    for (const end of ends) end();
    const isFree = openDoors.get().every(({ name }) => name === 'tutorialSteps');
    if (isFree && pageHistory.now().page === page) void openAtLast(name, open);
  };
  const ends = [whenBack(again), shortBreak.watch(again)];
  return false;
}

/** Opens again what lay on the page, without leaving it. */
async function reopen(sheet: string) {
  const link = readLink(sheet);
  const opened =
    link?.to === 'event' ? openEventById(link.id) : link?.to === 'profile' ? openPerson(link) : false;
  const isOpen = await opened;
  if (!isOpen) pageHistory.leaveSheet();
  return isOpen;
}

/**
 * In a browser the address says what is open, and going back and forth goes through it. `onNoEvent`: the event that it
 * named at the start could not be opened.
 */
export function useAddress({ tab, show, openLink }: Navigation, onNoEvent: () => void) {
  const go = useEffectEvent(({ page, sheet }: Place) => {
    show(tabAt(page) ?? HOME);
    if (sheet) void reopen(sheet).then((isOpen) => isOpen || onNoEvent());
  });

  const enter = useEffectEvent((place: Place) => {
    const link = place.sheet ? null : readLink(place.page);
    if (!link) return go(place);
    pageHistory.replace(PAGE_OF[link.to]);
    if (link.to === 'event') {
      void openAtLast('event', () => openEventById(link.id)).then((isOpen) => isOpen || onNoEvent());
    } else if (link.to === 'profile') {
      show('profile');
      void openAtLast('profile', () => openPerson(link));
    } else openLink(link);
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
