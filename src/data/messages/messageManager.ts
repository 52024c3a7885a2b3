import { backendClient, liveServices } from '../../core/backend/backendClient';
import { quoted } from '../../core/backend/filters';
import { callRead, callWrite } from '../../core/backend/requests';
import { resilient } from '../../core/backend/resilient';
import type { Database } from '../../core/backend/schema';
import { SecurityService } from '../../core/backend/security';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { newId } from '../../core/text/ids';
import { keyOf } from '../kit/cacheKeys';
import { outdated } from '../kit/outdated';
import { openPrivateChannel } from '../kit/privateChannel';
import { cachedRead, QueryCache } from '../kit/queryCache';
import { refusalText } from '../kit/refusal';
import { NotificationService } from '../notifications/notificationService';
import { BlockManager } from '../people/blockManager';
import type { DirectMessage, Profile } from '../records';

export type MessageType = 'text' | 'image' | 'location' | 'vibe_card';
type ConversationRow = Database['public']['Functions']['get_conversations']['Returns'][number];

/** The newest message between the user and one other person. */
export type Conversation = Omit<ConversationRow, 'partner' | 'partner_id'> & {
  partnerId: string;
  partner: Pick<Profile, 'id' | 'username' | 'avatar_url' | 'is_online' | 'last_seen'>;
};

interface SendOptions {
  messageType?: MessageType;
  type?: MessageType;
  mediaUrl?: string | null;
  parent_id?: string | null;
  event_id?: string | null;
  latitude?: number | null;
  longitude?: number | null;
  /** The id of the copy that is shown already. */
  _pregenId?: string;
}

export interface TypingReport {
  senderId: string;
  isTyping: boolean;
}

/** One name for the two people, whoever looks. */
export const conversationKey = (a: string, b: string) => [a, b].sort().join('_');

const between = (a: string, b: string) =>
  `and(sender_id.eq.${quoted(a)},recipient_id.eq.${quoted(b)}),and(sender_id.eq.${quoted(b)},recipient_id.eq.${quoted(a)})`;

/** Longer lists do not fit into an address. */
const MAX_IDS = 100;

const isPlain = ({ message_type, media_url, parent_id, event_id, latitude }: Partial<DirectMessage>) =>
  message_type === 'text' && !media_url && !parent_id && !event_id && latitude === null;

/** Every way sends the same id: an earlier attempt that arrived is found again instead of stored twice. */
async function store(row: Partial<DirectMessage> & Pick<DirectMessage, 'id' | 'sender_id' | 'recipient_id'>) {
  const find = () => backendClient.from('messages').select('*').eq('id', row.id).single();
  const insert = async () => {
    const answer = await backendClient.from('messages').insert(row).select('*').single();
    return answer.error?.code === '23505' ? find() : answer;
  };
  const call = () =>
    backendClient.rpc('send_message', {
      p_id: row.id,
      p_sender: row.sender_id,
      p_recipient: row.recipient_id,
      p_body: row.body as string,
      p_type: 'text',
    });
  const result = await resilient<Awaited<ReturnType<typeof insert>> | null>(
    isPlain(row) ? [insert, call as unknown as typeof insert] : [insert],
    { attemptsPerTier: 2, baseMs: 400, label: 'MessageManager.sendMessage' },
  );
  if (result?.data) return result.data as DirectMessage;
  throw new Error(refusalText(result?.error) ?? 'Message send exhausted all tiers');
}

export const MessageManager = {
  /** Answers the stored message; raises an error whose text is meant for the user. */
  async send(
    senderId: string,
    recipientId: string,
    text: string | null | undefined,
    options: SendOptions = {},
  ): Promise<DirectMessage> {
    const pause = `msg_${senderId}_${recipientId}`;
    if (SecurityService.isThrottled(pause, 500))
      throw new Error('Please wait a moment before sending another message.');
    const type = options.messageType ?? options.type ?? 'text';
    const message = await store({
      id: options._pregenId ?? newId(),
      sender_id: senderId,
      recipient_id: recipientId,
      body: SecurityService.sanitizeContent(text).trim() || null,
      message_type: type,
      media_url: options.mediaUrl ?? null,
      parent_id: options.parent_id ?? null,
      event_id: options.event_id ?? null,
      latitude: options.latitude ?? null,
      longitude: options.longitude ?? null,
    }).catch((error) => {
      SecurityService.releaseThrottle(pause);
      throw error;
    });
    outdated('message', { senderId, recipientId });
    void NotificationService.send('message', message.id);
    return message;
  },

  /** One entry a partner, the latest conversation first. */
  async getConversations(userId: string | null | undefined): Promise<Conversation[]> {
    if (!userId) return [];
    const key = keyOf('convos', userId);
    const stale = QueryCache.getStale<Conversation[]>(key);
    const rows = await callRead('MessageManager.getConversations', () =>
      backendClient.rpc('get_conversations', {}),
    );
    if (!rows) return stale ?? [];
    const conversations = rows.map(({ partner_id, ...row }) => ({
      ...row,
      partnerId: partner_id,
      partner: row.partner as Conversation['partner'],
    }));
    QueryCache.set(key, conversations, 30_000);
    return conversations;
  },

  /** Undefined when they could not be counted. */
  async getUnreadCount(userId: string | null | undefined): Promise<number | undefined> {
    if (!userId) return 0;
    return cachedRead(
      keyOf('dm_unread', userId),
      async () => {
        // Their conversations are hidden: nobody could ever read these messages.
        const blocked = await BlockManager.getBlockedIds(userId);
        return callRead('MessageManager.getUnreadCount', async () => {
          const { count, error } = await backendClient
            .from('messages')
            .select('id', { count: 'exact', head: true })
            .eq('recipient_id', userId)
            .is('read_at', null)
            .is('deleted_at', null)
            .not('sender_id', 'in', `(${blocked.slice(0, MAX_IDS).join()})`);
          if (error) throw error;
          return count ?? 0;
        });
      },
      15_000,
    );
  },

  /** The newest messages of the two, oldest first. */
  async fetchThread(a: string, b: string, limit = 100): Promise<DirectMessage[]> {
    const key = keyOf('thread', conversationKey(a, b));
    const stale = QueryCache.getStale<DirectMessage[]>(key);
    const rows = await callRead('MessageManager.fetchThread', () =>
      backendClient
        .from('messages')
        .select('*')
        .or(between(a, b))
        .is('deleted_at', null)
        .order('created_at', { ascending: false })
        .limit(limit),
    );
    if (!rows) return stale ?? [];
    rows.reverse();
    QueryCache.set(key, rows, 20_000);
    return rows;
  },

  async markRead(senderId: string, recipientId: string): Promise<boolean> {
    const marked = await callWrite('MessageManager.markRead', () =>
      backendClient
        .from('messages')
        .update({ read_at: new Date().toISOString() })
        .match({ sender_id: senderId, recipient_id: recipientId })
        .is('read_at', null),
    );
    if (marked) outdated('mailbox', { userId: recipientId });
    return marked;
  },

  async markAsRead(messageId: string, recipientId: string): Promise<void> {
    await callWrite('MessageManager.markAsRead', () =>
      backendClient
        .from('messages')
        .update({ read_at: new Date().toISOString() })
        .match({ id: messageId, recipient_id: recipientId })
        .is('read_at', null),
    );
    outdated('mailbox', { userId: recipientId });
  },

  async acceptRequest(requesterId: string, accepterId: string): Promise<boolean> {
    const accepted = await callWrite('MessageManager.acceptRequest', () =>
      backendClient
        .from('messages')
        .update({ request_accepted: true, is_request: false })
        .match({ sender_id: requesterId, recipient_id: accepterId })
        .select('id'),
    );
    if (accepted) for (const userId of [requesterId, accepterId]) outdated('mailbox', { userId });
    return accepted;
  },

  async deleteMessage(messageId: string, senderId: string): Promise<boolean> {
    const deleted = await callWrite('MessageManager.deleteMessage', () =>
      backendClient
        .from('messages')
        .update({ deleted_at: new Date().toISOString() })
        .match({ id: messageId, sender_id: senderId })
        .select('id'),
    );
    if (deleted) outdated('messageDeleted');
    return deleted;
  },

  reactToMessage: (messageId: string, reaction: string | null) =>
    callWrite('MessageManager.reactToMessage', () =>
      backendClient.from('messages').update({ reaction }).eq('id', messageId).select('id'),
    ),

  async sendTypingStatus(senderId: string, targetId: string, isTyping: boolean): Promise<void> {
    const services = await liveServices().catch(() => null);
    const channel = services?.channel(`typing_${targetId}`, { config: { private: true } });
    await channel?.httpSend('typing', { senderId, isTyping } satisfies TypingReport).catch(() => {});
    if (channel) await services?.removeChannel(channel);
  },

  subscribeToTyping: (userId: string, onReport: (report: TypingReport) => void) =>
    openPrivateChannel(`typing_${userId}`, {
      listen: (channel) =>
        channel.on('broadcast', { event: 'typing' }, ({ payload }) => onReport(payload as TypingReport)),
    }).close,

  /** Tells the number of unread messages whenever it may have changed. */
  subscribeUnreadCount(userId: string, onCount: (count: number) => void) {
    let latest = 0;
    const recount = async () => {
      const asked = ++latest;
      outdated('mailbox', { userId });
      const count = await MessageManager.getUnreadCount(userId);
      if (count !== undefined && asked === latest) onCount(count);
    };
    const close = openRowFeed(
      `dm_unread_${userId}`,
      [{ table: 'messages', filter: `recipient_id=eq.${userId}` }],
      { reload: recount, resubscribe: true },
    );
    return () => {
      latest++;
      close();
    };
  },

  /**
   * The road on which two open conversations hand each other messages before they are stored. `send`
   * takes the copy that is shown here; copies of anybody but the partner are dropped.
   */
  openFastCopies(userId: string, partnerId: string, onMessage: (message: DirectMessage) => void) {
    const { joined, close } = openPrivateChannel(`dm_fast_${conversationKey(userId, partnerId)}`, {
      listen: (channel) =>
        channel.on('broadcast', { event: 'msg' }, ({ payload }) => {
          if (payload?.sender_id === partnerId && payload.recipient_id === userId)
            onMessage(payload as DirectMessage);
        }),
    });
    return {
      /** Lost without a word while the channel is not joined: the stored message follows anyway. */
      send(message: Partial<DirectMessage>) {
        void joined()?.send({ type: 'broadcast', event: 'msg', payload: message });
      },
      close,
    };
  },
};
