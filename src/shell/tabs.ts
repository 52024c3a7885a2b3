import type { ComponentType } from 'react';
import { HIDDEN_TABS } from '../core/settings/features';
import type { TargetSection } from './screens';

/** The app's tabs, in the order of the tab bar, the sidebar and swipes. */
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

/** An event to open: a whole event, its id alone, a trending row, or `{ id: 'create' }` to post a new one. */
export type EventReference = {
  id?: string | null;
  event_id?: string | null;
  targetSection?: TargetSection;
  [field: string]: unknown;
};

interface EventNavigationProps {
  onNavigateToEvent: (event: EventReference | null | undefined) => void;
}

export interface TabProps {
  feed: {
    mode: 'drop';
    targetEvent: EventReference | null;
    onTargetHandled: () => void;
    /** Increases when the user taps the feed's tab while it is open. */
    refreshKey: number;
    onNavigateToServices: () => void;
    onNavigateToReels: (reelId?: string) => void;
  };
  reels: EventNavigationProps & {
    initialReelId: string | null;
    onInitialReelHandled: () => void;
    onExitToDrop: () => void;
    tabActive: boolean;
  };
  explore: EventNavigationProps & { tabActive: boolean };
  calendar: EventNavigationProps;
  chats: EventNavigationProps & {
    /** Opens the crew feed instead of the conversations. */
    isCrewRequested: boolean;
    onCrewShown: () => void;
  };
  notifications: EventNavigationProps & { tabActive: boolean; onNavigateToCrew: () => void };
  profile: EventNavigationProps;
}

export type TabTable = { [K in TabKey]: () => Promise<{ default: ComponentType<TabProps[K]> }> };
