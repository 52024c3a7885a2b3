/*
 * Maps each tab to the code of its screen. The feed is imported statically, while the others load
 * when their function is called. Named exports are rewrapped as `default`; the profile module is
 * passed on as it is.
 */
import FeedScreen from '../feed/FeedScreen';
import type { TabTable } from '../shell/tabs';
import { atOnce } from '../ui/lateCode';

/** Which screen stands behind each tab. */
export const tabs: TabTable = {
  feed: atOnce(FeedScreen),
  reels: () => import('../shell/quiet/tabs').then(({ ReelsTab }) => ({ default: ReelsTab })),
  explore: () => import('../shell/quiet/tabs').then(({ ExploreTab }) => ({ default: ExploreTab })),
  calendar: () => import('../shell/quiet/tabs').then(({ CalendarTab }) => ({ default: CalendarTab })),
  chats: () => import('../shell/quiet/tabs').then(({ ChatsTab }) => ({ default: ChatsTab })),
  notifications: () =>
    import('../shell/quiet/tabs').then(({ NotificationsTab }) => ({ default: NotificationsTab })),
  profile: () => import('../shell/quiet/ProfileTab'),
};
