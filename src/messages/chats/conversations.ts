import { matchesName } from '../../core/text/matchesName';
import type { Conversation } from '../../data/messages/messageManager';
import type { DirectMessage } from '../../data/records';

type LastMessage = Pick<
  Conversation,
  'sender_id' | 'recipient_id' | 'read_at' | 'is_request' | 'request_accepted' | 'body' | 'message_type'
>;

/** Also when the user has written since, without opening the conversation. */
export const isUnread = ({ has_unread }: Pick<Conversation, 'has_unread'>) => has_unread;

/** Somebody new waits to be let in. */
export const isPendingRequest = (
  { recipient_id, is_request, request_accepted }: LastMessage,
  userId: string,
) => recipient_id === userId && is_request && !request_accepted;

/** What the newest message says; a photo has no words of its own. */
export function messagePreviewOf(newest: LastMessage, userId: string) {
  const text = newest.body || (newest.message_type === 'image' ? 'Sent a photo' : '');
  return newest.sender_id === userId ? `You: ${text}` : text;
}

/** Those whose partner's name holds the text; only blanks ask for nothing. */
export const search = (conversations: Conversation[], text: string) =>
  conversations.filter(({ partner }) => matchesName([partner.username], text));

/** Each partner has one conversation; the one with the newest message stands first. */
export const NEWEST_FIRST = {
  idOf: ({ partnerId }: Conversation) => partnerId,
  order: (a: Conversation, b: Conversation) => Date.parse(b.created_at) - Date.parse(a.created_at),
};

/** With whom a message is exchanged. */
export const partnerIdOf = ({ sender_id, recipient_id }: Partial<DirectMessage>, userId: string) =>
  sender_id === userId ? recipient_id : sender_id;

/** A conversation after one of its messages came or changed; null when only a new load can tell. */
export function applyMessage(
  conversation: Conversation,
  message: Partial<DirectMessage>,
): Conversation | null {
  if (!message.created_at) return null;
  const isTheirs = message.sender_id === conversation.partnerId;
  // What is taken back may have been the newest, or the one that waited to be read.
  if (message.deleted_at)
    return message.id === conversation.id || (isTheirs && conversation.has_unread) ? null : conversation;
  // Whoever opens the conversation reads all of it.
  const has_unread = isTheirs ? !message.read_at : conversation.has_unread;
  if (message.id === conversation.id || Date.parse(message.created_at) >= Date.parse(conversation.created_at))
    return { ...conversation, ...message, has_unread } as Conversation;
  return has_unread === conversation.has_unread ? conversation : { ...conversation, has_unread };
}
