import { useEffect, useEffectEvent } from 'react';
import { type HistoryLocation, pageHistory } from '../ui/overlay/pageHistory';
import { deadLink } from './links/deadLink';
import { type AppLink, parseLink } from './links/parseLink';
import { openWhenOnline } from './openWhenOnline';
import { HOME_TAB, openScreenPath, tabOfPath, tabPath } from './paths';
import { screenStack } from './screens';
import { TABS, type TabKey } from './tabs';
import type { Navigation } from './useNavigation';

/** The page below the sheet that a link opens. */
const TAB_PATHS: Record<AppLink['to'], string> = {
  event: tabPath(HOME_TAB),
  join: tabPath(HOME_TAB),
  reel: tabPath('reels'),
  profile: tabPath('profile'),
};

const titleOf = (tab: TabKey) => `${TABS.find(({ key }) => key === tab)?.label} · Dav Orozo`;

/** The page that an address stands for: of a link, the one below what it opens. */
function tabPathOf(address: string) {
  const link = parseLink(address);
  return link ? TAB_PATHS[link.to] : tabPath(tabOfPath(address) ?? HOME_TAB);
}

/** Hosts answer every address with the app. */
const isKnownPath = (address: string) =>
  !!tabOfPath(address) || /^\/(?:index\.html|kit)?(?:[?#]|$)/.test(address);

export const getInitialTab = () => tabOfPath(tabPathOf(pageHistory.now().page)) ?? HOME_TAB;

/** Opens again what lay on the page, without leaving it: unless somebody has gone on by then. */
async function reopenScreen({ page, sheet }: HistoryLocation) {
  const isStillThere = () => {
    const now = pageHistory.now();
    return now.page === page && now.sheet === sheet;
  };
  const isOpen = await openWhenOnline(parseLink(sheet), page, isStillThere);
  if (!isOpen && isStillThere()) pageHistory.leaveSheet();
  return isOpen;
}

/**
 * In a browser the address says what is open, and going back and forth goes through it. `onNoEvent`: the event that it
 * named at the start could not be opened, or nobody waits for it any longer.
 */
export function useUrlSync(
  { tab, turn: tabChanges, refreshKey, show, openLink }: Navigation,
  onNoEvent: () => void,
) {
  const go = useEffectEvent((historyEntry: HistoryLocation) => {
    show(tabOfPath(historyEntry.page) ?? HOME_TAB);
    if (historyEntry.sheet) void reopenScreen(historyEntry).then((isOpen) => isOpen || onNoEvent());
    else onNoEvent();
  });

  const enter = useEffectEvent((historyEntry: HistoryLocation) => {
    if (historyEntry.sheet) return go(historyEntry);
    const link = parseLink(historyEntry.page);
    const page = tabPathOf(historyEntry.page);
    pageHistory.replace(page);
    if (link?.to === 'event') go(pageHistory.follow(historyEntry.page));
    else if (link) openLink(link);
    else if (!isKnownPath(historyEntry.page)) deadLink.show('address');
  });

  useEffect(() => {
    const historyEntry = pageHistory.start((historyEntry) => go(historyEntry));
    if (historyEntry) enter(historyEntry);
    const name = () => pageHistory.nameSheet(openScreenPath());
    const end = screenStack.watch(name);
    return () => {
      end();
      pageHistory.stop();
    };
  }, []);

  const visit = useEffectEvent(() => pageHistory.visit(tabPath(tab), titleOf(tab)));
  useEffect(() => visit(), [tab]);

  // Whoever taps the tab that they are on wants to see it, not what is still being opened over it.
  const taps = tabChanges + refreshKey;
  useEffect(() => {
    if (taps > 0) pageHistory.leaveSheet();
  }, [taps]);
}
