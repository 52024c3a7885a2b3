import { useEffect, useEffectEvent } from 'react';
import { type Place, pageHistory } from '../ui/overlay/pageHistory';
import { HOME, sheetAddress, tabAddress, tabAt } from './address';
import { openDoors } from './doors';
import { deadLink } from './links/deadLink';
import { type Link, readLink } from './links/readLink';
import { openAtLast } from './openAtLast';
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

/** Hosts answer every address with the app. */
const isPage = (address: string) => !!tabAt(address) || /^\/(?:index\.html|kit)?(?:[?#]|$)/.test(address);

export const tabAtStart = () => tabAt(pageOf(pageHistory.now().page)) ?? HOME;

/** Opens again what lay on the page, without leaving it: unless somebody has gone on by then. */
async function reopen({ page, sheet }: Place) {
  const isStillThere = () => {
    const now = pageHistory.now();
    return now.page === page && now.sheet === sheet;
  };
  const isOpen = await openAtLast(readLink(sheet), page, isStillThere);
  if (!isOpen && isStillThere()) pageHistory.leaveSheet();
  return isOpen;
}

/**
 * In a browser the address says what is open, and going back and forth goes through it. `onNoEvent`: the event that it
 * named at the start could not be opened, or nobody waits for it any longer.
 */
export function useAddress({ tab, turn, refreshKey, show, openLink }: Navigation, onNoEvent: () => void) {
  const go = useEffectEvent((place: Place) => {
    show(tabAt(place.page) ?? HOME);
    if (place.sheet) void reopen(place).then((isOpen) => isOpen || onNoEvent());
    else onNoEvent();
  });

  const enter = useEffectEvent((place: Place) => {
    if (place.sheet) return go(place);
    const link = readLink(place.page);
    const page = pageOf(place.page);
    pageHistory.replace(page);
    if (link?.to === 'event') go(pageHistory.follow(place.page));
    else if (link) openLink(link);
    else if (!isPage(place.page)) deadLink.show('address');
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

  // Whoever taps the tab that they are on wants to see it, not what is still being opened over it.
  const taps = turn + refreshKey;
  useEffect(() => {
    if (taps > 0) pageHistory.leaveSheet();
  }, [taps]);
}
