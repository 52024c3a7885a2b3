import { ReelsObservers } from '../kit/observers';
import { createOwnRowsFeed } from '../kit/ownRows';
import type { Notification } from '../records';

/** The signed-in user's notifications, live, for the badge, toasts and the notification list. */
export const ownNotifications = createOwnRowsFeed<Notification>('notifications', ['recipient_id']);

// The notification list and its badge exclude blocked people.
ReelsObservers.subscribe('user_block_changed', ownNotifications.refresh);
