import FeedScreen from '../feed/FeedScreen';
import type { TabTable } from '../shell/tabs';
import { atOnce } from '../ui/lateCode';

/** Which screen stands behind each tab. */
export const tabs: TabTable = {
  feed: atOnce(FeedScreen),
  reels: () => import('../reels/ReelsScreen'),
  explore: () => import('../discover/explore/ExploreScreen'),
  calendar: () => import('../discover/lineup/CalendarPage'),
  chats: () => import('../messages/chats/ChatsScreen'),
  notifications: () => import('../messages/pings/NotificationsScreen'),
  profile: () => import('./profilePage'),
};
