import { createOwnRows } from '../kit/ownRows';
import type { Notification } from '../records';

/** The signed-in person's notices: for badge, toast and Pings. */
export const ownNotices = createOwnRows<Notification>('notifications', ['recipient_id']);
