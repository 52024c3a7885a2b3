import { backendClient } from '../../core/backend/backendClient';
import { quoteValue } from '../../core/backend/filters';
import { callRead, readWithRetry, writeWithRetry } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { ThreadCache } from '../kit/twoLevelCache';
import { readUnreadCounts } from '../notifications/unreadCounts';
import type { DirectMessage, Profile } from '../records';
import { selectMessage, sendMessage } from './sendMessage';

type ConversationRow = Database['public']['Functions']['get_conversations']['Returns'][number];

/** The newest message between the user and one other person. */
export type Conversation = Omit<ConversationRow, 'partner' | 'partner_id'> & {
  partnerId: string;
  partner: Pick<Profile, 'id' | 'username' | 'avatar_url' | 'is_online' | 'last_seen'>;
};

/** Which conversations: the newest, or further on; with somebody of such a name; with something to read. */
interface ConversationFilter {
  size?: number;
  from?: number;
  name?: string;
  isUnread?: boolean;
}

/** One name for the two people, whoever looks. */
export const conversationKey = (a: string, b: string) => [a, b].sort().join('_');

const betweenFilter = (a: string, b: string) =>
  `and(sender_id.eq.${quoteValue(a)},recipient_id.eq.${quoteValue(b)}),and(sender_id.eq.${quoteValue(b)},recipient_id.eq.${quoteValue(a)})`;

/** How much of a conversation stays on the device. */
const MAX_CACHED_MESSAGES = 50;

export const MessageManager = {
  send: sendMessage,

  /** Whether a message arrived after all: null when it did not, undefined when nobody could say. */
  find: (messageId: string) => callRead('MessageManager.find', () => selectMessage(messageId)),

  /** How many lines one has written to the other, with those that were taken back. Undefined when not known. */
  countLines: (senderId: string, recipientId: string) =>
    callRead('MessageManager.countLines', async () => {
      const { count, error } = await backendClient
        .from('messages')
        .select('id', { count: 'exact', head: true })
        .match({ sender_id: senderId, recipient_id: recipientId });
      if (error) throw error;
      return count ?? 0;
    }),

  /** How many lines may wait for the other one's first answer. Undefined when not known. */
  linesBeforeAnswer: (recipientId: string) =>
    callRead('MessageManager.linesBeforeAnswer', () =>
      backendClient.rpc('lines_before_answer', { p_to: recipientId }),
    ),

  /** One entry a partner, the latest conversation first; undefined when they could not be read. */
  async getConversations(
    userId: string | null | undefined,
    { size, from, name, isUnread }: ConversationFilter = {},
  ): Promise<Conversation[] | undefined> {
    if (!userId) return [];
    const rows = await readWithRetry('MessageManager.getConversations', () =>
      backendClient.rpc('get_conversations', {
        p_limit: size,
        p_offset: from,
        p_name: name,
        p_unread: isUnread,
      }),
    );
    return rows?.map(({ partner_id, ...row }) => ({
      ...row,
      partnerId: partner_id,
      partner: row.partner as Conversation['partner'],
    }));
  },

  /** Undefined when they could not be counted. */
  async getUnreadCount(userId: string | null | undefined): Promise<number | undefined> {
    return userId ? (await readUnreadCounts())?.messages : 0;
  },

  /**
   * The newest messages of the two, or the newest `before` one of them; oldest first. Undefined when they could not
   * be read.
   */
  async fetchThread(
    a: string,
    b: string,
    limit = 100,
    before?: Pick<DirectMessage, 'id' | 'created_at'>,
  ): Promise<DirectMessage[] | undefined> {
    const rows = await readWithRetry('MessageManager.fetchThread', () => {
      const thread = backendClient
        .from('messages')
        .select('*')
        .or(betweenFilter(a, b))
        .is('deleted_at', null);
      const at = before && quoteValue(before.created_at);
      return (before ? thread.or(`created_at.lt.${at},and(created_at.eq.${at},id.lt.${before.id})`) : thread)
        .order('created_at', { ascending: false })
        .order('id', { ascending: false })
        .limit(limit);
    });
    return rows?.reverse();
  },

  keepThread: (a: string, b: string, rows: DirectMessage[]) =>
    ThreadCache.save(conversationKey(a, b), rows.slice(-MAX_CACHED_MESSAGES)),

  /** The end of the conversation as it was seen last: there at once, also offline and after a restart. */
  keptThread: (a: string, b: string) => ThreadCache.getStale<DirectMessage[]>(conversationKey(a, b)),

  markRead: (senderId: string, recipientId: string) =>
    writeWithRetry('MessageManager.markRead', () =>
      backendClient
        .from('messages')
        .update({ read_at: new Date().toISOString() })
        .match({ sender_id: senderId, recipient_id: recipientId })
        .is('read_at', null),
    ),

  acceptRequest: (requesterId: string, accepterId: string) =>
    writeWithRetry('MessageManager.acceptRequest', () =>
      backendClient
        .from('messages')
        .update({ request_accepted: true, is_request: false })
        .match({ sender_id: requesterId, recipient_id: accepterId })
        .select('id'),
    ),

  deleteMessage: (messageId: string, senderId: string) =>
    writeWithRetry('MessageManager.deleteMessage', () =>
      backendClient
        .from('messages')
        .update({ deleted_at: new Date().toISOString() })
        .match({ id: messageId, sender_id: senderId })
        .select('id'),
    ),

  reactToMessage: (messageId: string, reaction: string | null) =>
    writeWithRetry('MessageManager.reactToMessage', () =>
      backendClient.from('messages').update({ reaction }).eq('id', messageId).select('id'),
    ),
};
