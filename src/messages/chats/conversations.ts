import { matchesName } from '../../core/text/matchesName';
import type { Conversation } from '../../data/messages/messageManager';
import type { DirectMessage } from '../../data/records';

type LastMessage = Pick<
  Conversation,
  'sender_id' | 'recipient_id' | 'read_at' | 'is_request' | 'request_accepted' | 'body' | 'message_type'
>;

/**
 * Returns whether the conversation has unread messages. Replying without opening it doesn't mark them as
 * read.
 */
export const isUnread = ({ has_unread }: Pick<Conversation, 'has_unread'>) => has_unread;

/** Returns whether this is a message request that the user hasn't accepted yet. */
export const isPendingRequest = (
  { recipient_id, is_request, request_accepted }: LastMessage,
  userId: string,
) => recipient_id === userId && is_request && !request_accepted;

/** Returns the text of the latest message; photos have no body. */
export function messagePreviewOf(newest: LastMessage, userId: string) {
  const text = newest.body || (newest.message_type === 'image' ? 'Sent a photo' : '');
  return newest.sender_id === userId ? `You: ${text}` : text;
}

/** Filters by the partner's name; blank text matches all. */
export const filterConversations = (conversations: Conversation[], text: string) =>
  conversations.filter(({ partner }) => matchesName([partner.username], text));

/** List options: one conversation per partner, newest message first. */
export const CONVERSATION_LIST_OPTIONS = {
  idOf: ({ partnerId }: Conversation) => partnerId,
  order: (a: Conversation, b: Conversation) => Date.parse(b.created_at) - Date.parse(a.created_at),
};

export const partnerIdOf = ({ sender_id, recipient_id }: Partial<DirectMessage>, userId: string) =>
  sender_id === userId ? recipient_id : sender_id;

/**
 * Applies a new or changed message to its conversation. Returns null if only a refetch gives the right
 * result.
 */
export function applyMessage(
  conversation: Conversation,
  message: Partial<DirectMessage>,
): Conversation | null {
  if (!message.created_at) return null;
  const isFromPartner = message.sender_id === conversation.partnerId;
  // A deleted message may have been the latest, or the only unread one.
  if (message.deleted_at)
    return message.id === conversation.id || (isFromPartner && conversation.has_unread) ? null : conversation;
  // Opening a conversation marks all its messages as read.
  const has_unread = isFromPartner ? !message.read_at : conversation.has_unread;
  if (message.id === conversation.id || Date.parse(message.created_at) >= Date.parse(conversation.created_at))
    return { ...conversation, ...message, has_unread } as Conversation;
  return has_unread === conversation.has_unread ? conversation : { ...conversation, has_unread };
}
