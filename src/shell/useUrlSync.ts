import { useEffect, useEffectEvent } from 'react';
import { type HistoryLocation, pageHistory } from '../ui/overlay/pageHistory';
import { deadLink } from './links/deadLink';
import { type AppLink, parseLink } from './links/parseLink';
import { openWhenOnline } from './openWhenOnline';
import { HOME_TAB, openScreenPath, tabOfPath, tabPath } from './paths';
import { screenStack } from './screens';
import { TABS, type TabKey } from './tabs';
import type { Navigation } from './useNavigation';

/** The tab below the screen that a link opens. */
const TAB_PATHS: Record<AppLink['to'], string> = {
  event: tabPath(HOME_TAB),
  join: tabPath(HOME_TAB),
  reel: tabPath('reels'),
  profile: tabPath('profile'),
};

const titleOf = (tab: TabKey) => `${TABS.find(({ key }) => key === tab)?.label} · Dav Orozo`;

/** Returns the path of the tab for a URL. For a link, it is the tab below its target. */
function tabPathOf(address: string) {
  const link = parseLink(address);
  return link ? TAB_PATHS[link.to] : tabPath(tabOfPath(address) ?? HOME_TAB);
}

/**
 * Returns whether the app has a page for this path. The web server returns the app for every path, so unknown
 * ones are detected here.
 */
const isKnownPath = (address: string) =>
  !!tabOfPath(address) || /^\/(?:index\.html|kit)?(?:[?#]|$)/.test(address);

export const getInitialTab = () => tabOfPath(tabPathOf(pageHistory.now().page)) ?? HOME_TAB;

/** Reopens the screen of a history entry, unless the user has navigated on. */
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
 * Syncs the browser's URL and history with the open screens. `onNoEvent` is called if the linked event can't
 * be opened or isn't wanted any more.
 */
export function useUrlSync(
  { tab, tabChanges, refreshKey, show, openLink }: Navigation,
  onNoEvent: () => void,
) {
  const showEntry = useEffectEvent((historyEntry: HistoryLocation) => {
    show(tabOfPath(historyEntry.page) ?? HOME_TAB);
    if (historyEntry.sheet) void reopenScreen(historyEntry).then((isOpen) => isOpen || onNoEvent());
    else onNoEvent();
  });

  const enter = useEffectEvent((historyEntry: HistoryLocation) => {
    if (historyEntry.sheet) return showEntry(historyEntry);
    const link = parseLink(historyEntry.page);
    const page = tabPathOf(historyEntry.page);
    pageHistory.replace(page);
    if (link?.to === 'event') showEntry(pageHistory.follow(historyEntry.page));
    else if (link) openLink(link);
    else if (!isKnownPath(historyEntry.page)) deadLink.show('address');
  });

  useEffect(() => {
    const historyEntry = pageHistory.start((historyEntry) => showEntry(historyEntry));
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

  // Tapping a tab, even the current one, cancels a screen that is still loading.
  const taps = tabChanges + refreshKey;
  useEffect(() => {
    if (taps > 0) pageHistory.leaveSheet();
  }, [taps]);
}
