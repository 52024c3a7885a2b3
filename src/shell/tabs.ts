import type { ComponentType } from 'react';
import { HIDDEN_TABS } from '../core/settings/features';
import type { EventPart } from './doors';

/** The app's tabs, in the order of the bar, the sidebar and swipes. */
export const TABS = [
  { key: 'feed', label: 'Vuv Uvod', icon: 'home' },
  { key: 'reels', label: 'Reels', icon: 'film' },
  { key: 'explore', label: 'Explore', icon: 'compass' },
  { key: 'calendar', label: 'Lineup', icon: 'calendar' },
  { key: 'chats', label: 'Rezuva Vo', icon: 'message-circle' },
  { key: 'notifications', label: 'Pings', icon: 'bell' },
  { key: 'profile', label: 'Rera Vode', icon: 'user' },
] as const;

export type Tab = (typeof TABS)[number];
export type TabKey = Tab['key'];

export const VISIBLE_TABS: readonly Tab[] = TABS.filter(({ key }) => !HIDDEN_TABS.includes(key));

/**
 * An event to open, as the tabs, links and notices hand it over: a whole event, its id alone, a trending
 * row, or { id: 'create' } for the wish to post one.
 */
export type EventHandle = {
  id?: string | null;
  event_id?: string | null;
  about?: EventPart;
  [field: string]: unknown;
};

interface OpensEvents {
  onNavigateToEvent: (event: EventHandle | null | undefined) => void;
}

/** What each tab's screen receives. */
export interface TabProps {
  feed: {
    mode: 'drop';
    targetEvent: EventHandle | null;
    onTargetHandled: () => void;
    /** Raised by a tap on the feed's own tab. */
    refreshKey: number;
    onNavigateToServices: () => void;
    onNavigateToReels: (reelId?: string) => void;
  };
  reels: OpensEvents & {
    initialReelId: string | null;
    onInitialReelHandled: () => void;
    onExitToDrop: () => void;
    tabActive: boolean;
  };
  explore: OpensEvents & { tabActive: boolean };
  calendar: OpensEvents;
  chats: OpensEvents & {
    /** Somebody came for what their crew does. */
    isCrewAsked: boolean;
    onCrewShown: () => void;
  };
  notifications: OpensEvents & { tabActive: boolean; onNavigateToCrew: () => void };
  profile: OpensEvents;
}

export type TabTable = { [K in TabKey]: () => Promise<{ default: ComponentType<TabProps[K]> }> };
