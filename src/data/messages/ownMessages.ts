import { ReelsObservers } from '../kit/observers';
import { createOwnRowsFeed } from '../kit/ownRows';
import type { DirectMessage } from '../records';

/** What the signed-in person sends, also from another device, and receives: for badge, list and open conversation. */
export const ownMessages = createOwnRowsFeed<DirectMessage>('messages', ['recipient_id', 'sender_id']);

// Conversations and badges leave out whom one has blocked.
ReelsObservers.subscribe('user_block_changed', ownMessages.renew);
