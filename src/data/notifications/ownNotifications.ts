import { ReelsObservers } from '../kit/observers';
import { createOwnRowsFeed } from '../kit/ownRows';
import type { Notification } from '../records';

/** The signed-in person's notices: for badge, toast and Pings. */
export const ownNotifications = createOwnRowsFeed<Notification>('notifications', ['recipient_id']);

// Pings and their badge leave out whom one has blocked.
ReelsObservers.subscribe('user_block_changed', ownNotifications.renew);
