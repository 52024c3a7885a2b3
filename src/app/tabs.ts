import FeedScreen from '../feed/FeedScreen';
import type { TabTable } from '../shell/tabs';
import { bundledComponent } from '../ui/lazyComponent';

export const tabs: TabTable = {
  feed: bundledComponent(FeedScreen),
  reels: () => import('../reels/ReelsScreen'),
  explore: () => import('../discover/explore/ExploreScreen'),
  calendar: () => import('../discover/lineup/CalendarPage'),
  chats: () => import('../messages/chats/ChatsScreen'),
  notifications: () => import('../messages/notifications/NotificationsScreen'),
  profile: () => import('./profilePage'),
};
