import type { Conversation } from '../../data/messages/messageManager';
import type { DirectMessage } from '../../data/records';

type Newest = Pick<
  Conversation,
  'sender_id' | 'recipient_id' | 'read_at' | 'is_request' | 'request_accepted' | 'body' | 'message_type'
>;

export const isUnread = ({ recipient_id, read_at }: Newest, userId: string) =>
  recipient_id === userId && !read_at;

/** Somebody new waits to be let in. */
export const isRequest = ({ recipient_id, is_request, request_accepted }: Newest, userId: string) =>
  recipient_id === userId && is_request && !request_accepted;

/** What the newest message says; a photo has no words of its own. */
export function previewOf(newest: Newest, userId: string) {
  const text = newest.body || (newest.message_type === 'image' ? 'Sent a photo' : '');
  return newest.sender_id === userId ? `You: ${text}` : text;
}

/** Those whose partner's name holds the text; only blanks ask for nothing. */
export const search = (conversations: Conversation[], text: string) =>
  text.trim() === ''
    ? conversations
    : conversations.filter(({ partner }) => partner.username?.toLowerCase().includes(text.toLowerCase()));

/** The list after a message came or changed; null when only a new load can tell. */
export function withMessage(
  conversations: Conversation[],
  message: Partial<DirectMessage>,
  userId: string,
): Conversation[] | null {
  const partnerId = message.sender_id === userId ? message.recipient_id : message.sender_id;
  const shown = conversations.find((conversation) => conversation.partnerId === partnerId);
  if (!shown || !message.created_at) return null;
  const next = { ...shown, ...message } as Conversation;
  if (message.id === shown.id) {
    if (message.deleted_at) return null;
    return conversations.map((conversation) => (conversation === shown ? next : conversation));
  }
  if (message.deleted_at || Date.parse(message.created_at) < Date.parse(shown.created_at))
    return conversations;
  return [next, ...conversations.filter((conversation) => conversation !== shown)];
}
