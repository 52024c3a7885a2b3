import { type OpenDoor, openDoors } from './doors';
import { TABS, type TabKey, VISIBLE_TABS } from './tabs';

/** The home tab: the app opens on it and goes back to it. */
export const HOME: TabKey = VISIBLE_TABS[0].key;

export const tabAddress = (key: TabKey) => (key === HOME ? '/' : `/${key}`);

export function tabAt(address: string): TabKey | null {
  const path = address.split('?')[0];
  return TABS.find(({ key }) => tabAddress(key) === path)?.key ?? null;
}

function doorAddress({ name, props }: OpenDoor) {
  const given = props as { event?: { id: string }; userId?: string; user?: { username?: string } };
  if (name === 'event') return `/event/${given.event?.id}`;
  if (name === 'profile') return `/profile/${given.user?.username ?? given.userId}`;
  return null;
}

/** The address of the newest open sheet that can be shared. */
export function sheetAddress(): string | null {
  for (const door of [...openDoors.get()].reverse()) {
    const address = doorAddress(door);
    if (address) return address;
  }
  return null;
}
