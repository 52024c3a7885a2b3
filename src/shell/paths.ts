import { type ScreenEntry, screenStack } from './screens';
import { TABS, type TabKey, VISIBLE_TABS } from './tabs';

/** The app opens on this tab and returns to it. */
export const HOME_TAB: TabKey = VISIBLE_TABS[0].key;

export const tabPath = (key: TabKey) => (key === HOME_TAB ? '/' : `/${key}`);

export function tabOfPath(url: string): TabKey | null {
  const path = url.split('?')[0];
  return TABS.find(({ key }) => tabPath(key) === path)?.key ?? null;
}

function screenPath({ name, props }: ScreenEntry) {
  const params = props as { event?: { id: string }; userId?: string; user?: { username?: string } };
  if (name === 'event') return `/event/${params.event?.id}`;
  if (name === 'profile') return `/profile/${params.user?.username ?? params.userId}`;
  return null;
}

/** Returns the path of the newest open screen that can be shared. */
export function openScreenPath(): string | null {
  for (const entry of [...screenStack.get()].reverse()) {
    const path = screenPath(entry);
    if (path) return path;
  }
  return null;
}
