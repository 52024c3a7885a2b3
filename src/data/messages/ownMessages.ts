import { ReelsObservers } from '../kit/observers';
import { createOwnRowsFeed } from '../kit/ownRows';
import type { DirectMessage } from '../records';

/** The signed-in user's sent and received messages, live from all devices. */
export const ownMessages = createOwnRowsFeed<DirectMessage>('messages', ['recipient_id', 'sender_id']);

// Conversations and badges exclude blocked people.
ReelsObservers.subscribe('user_block_changed', ownMessages.refresh);
