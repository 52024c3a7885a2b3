import { backendClient } from '../../core/backend/backendClient';
import { quoteValue } from '../../core/backend/filters';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Database } from '../../core/backend/schema';
import { ThreadCache } from '../kit/twoLevelCache';
import { readUnreadCounts } from '../notifications/unreadCounts';
import type { DirectMessage, Profile } from '../records';
import { selectMessage, sendMessage } from './sendMessage';

type ConversationRow = Database['public']['Functions']['get_conversations']['Returns'][number];

/** The latest message between the user and another person. */
export type Conversation = Omit<ConversationRow, 'partner' | 'partner_id'> & {
  partnerId: string;
  partner: Pick<Profile, 'id' | 'username' | 'avatar_url' | 'is_online' | 'last_seen'> & {
    is_deleted?: boolean;
  };
};

/** Page and filters of the conversation list. `name` matches the partner's name. */
interface ConversationFilter {
  size?: number;
  from?: number;
  name?: string;
  isUnread?: boolean;
}

/** Returns the same key for both people. */
export const conversationKey = (a: string, b: string) => [a, b].sort().join('_');

const betweenFilter = (a: string, b: string) =>
  `and(sender_id.eq.${quoteValue(a)},recipient_id.eq.${quoteValue(b)}),and(sender_id.eq.${quoteValue(b)},recipient_id.eq.${quoteValue(a)})`;

/** Messages per conversation that are stored on the device. */
const MAX_CACHED_MESSAGES = 50;

export const MessageManager = {
  send: sendMessage,

  /** Returns a stored message; null if there is none, undefined if the request fails. */
  find: (messageId: string) => callRead('MessageManager.find', () => selectMessage(messageId)),

  /**
   * Counts the messages from one person to another, including deleted ones; undefined if the request fails.
   */
  countMessages: (senderId: string, recipientId: string) =>
    callRead('MessageManager.countMessages', async () => {
      const { count, error } = await backendClient
        .from('messages')
        .select('id', { count: 'exact', head: true })
        .match({ sender_id: senderId, recipient_id: recipientId });
      if (error) throw error;
      return count ?? 0;
    }),

  /**
   * Returns how many messages the user may send before the recipient's first reply; undefined if the request
   * fails.
   */
  readMaxBeforeReply: (recipientId: string) =>
    callRead('MessageManager.readMaxBeforeReply', () =>
      backendClient.rpc('lines_before_answer', { p_to: recipientId }),
    ),

  /** Returns the latest message of each conversation, newest first; undefined if the request fails. */
  async getConversations(
    userId: string | null | undefined,
    { size, from, name, isUnread }: ConversationFilter = {},
  ): Promise<Conversation[] | undefined> {
    if (!userId) return [];
    const rows = await callRead(
      'MessageManager.getConversations',
      () =>
        backendClient.rpc('get_conversations', {
          p_limit: size,
          p_offset: from,
          p_name: name,
          p_unread: isUnread,
        }),
      { attempts: 2 },
    );
    return rows?.map(({ partner_id, ...row }) => ({
      ...row,
      partnerId: partner_id,
      partner: row.partner as Conversation['partner'],
    }));
  },

  /** Returns the number of unread messages; undefined if the request fails. */
  async getUnreadCount(userId: string | null | undefined): Promise<number | undefined> {
    return userId ? (await readUnreadCounts())?.messages : 0;
  },

  /**
   * Returns the newest messages of two people, or those before a given one, oldest first; undefined if the
   * request fails.
   */
  async fetchThread(
    a: string,
    b: string,
    limit = 100,
    before?: Pick<DirectMessage, 'id' | 'created_at'>,
  ): Promise<DirectMessage[] | undefined> {
    const rows = await callRead(
      'MessageManager.fetchThread',
      () => {
        const thread = backendClient
          .from('messages')
          .select('*')
          .or(betweenFilter(a, b))
          .is('deleted_at', null);
        const at = before && quoteValue(before.created_at);
        return (
          before ? thread.or(`created_at.lt.${at},and(created_at.eq.${at},id.lt.${before.id})`) : thread
        )
          .order('created_at', { ascending: false })
          .order('id', { ascending: false })
          .limit(limit);
      },
      { attempts: 2 },
    );
    return rows?.reverse();
  },

  cacheThread: (a: string, b: string, rows: DirectMessage[]) =>
    ThreadCache.save(conversationKey(a, b), rows.slice(-MAX_CACHED_MESSAGES)),

  /** Returns the last messages as stored on the device, available offline and after a restart. */
  readCachedThread: (a: string, b: string) => ThreadCache.getStale<DirectMessage[]>(conversationKey(a, b)),

  markRead: (senderId: string, recipientId: string) =>
    callWrite('MessageManager.markRead', () =>
      backendClient
        .from('messages')
        .update({ read_at: new Date().toISOString() })
        .match({ sender_id: senderId, recipient_id: recipientId })
        .is('read_at', null),
    ),

  acceptRequest: (requesterId: string, accepterId: string) =>
    callWrite('MessageManager.acceptRequest', () =>
      backendClient
        .from('messages')
        .update({ request_accepted: true, is_request: false })
        .match({ sender_id: requesterId, recipient_id: accepterId })
        .select('id'),
    ),

  deleteMessage: (messageId: string, senderId: string) =>
    callWrite('MessageManager.deleteMessage', () =>
      backendClient
        .from('messages')
        .update({ deleted_at: new Date().toISOString() })
        .match({ id: messageId, sender_id: senderId })
        .select('id'),
    ),

  reactToMessage: (messageId: string, reaction: string | null) =>
    callWrite('MessageManager.reactToMessage', () =>
      backendClient.from('messages').update({ reaction }).eq('id', messageId).select('id'),
    ),
};
