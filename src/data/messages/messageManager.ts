import { backendClient } from '../../core/backend/backendClient';
import { quoted } from '../../core/backend/filters';
import { AGAIN, callRead, callWrite, readTwice } from '../../core/backend/requests';
import { resilient } from '../../core/backend/resilient';
import type { Database } from '../../core/backend/schema';
import { SecurityService } from '../../core/backend/security';
import { isUuid } from '../../core/text/cleaning';
import { newId } from '../../core/text/ids';
import { openPrivateChannel } from '../kit/privateChannel';
import { refusalText } from '../kit/refusal';
import { ThreadCache } from '../kit/twoLevelCache';
import { readUnread } from '../notifications/unread';
import type { DirectMessage, Profile } from '../records';

export type MessageType = 'text' | 'image' | 'location' | 'vibe_card';
type ConversationRow = Database['public']['Functions']['get_conversations']['Returns'][number];

/** The newest message between the user and one other person. */
export type Conversation = Omit<ConversationRow, 'partner' | 'partner_id'> & {
  partnerId: string;
  partner: Pick<Profile, 'id' | 'username' | 'avatar_url' | 'is_online' | 'last_seen'>;
};

/** Which conversations: the newest, or further on; with somebody of such a name; with something to read. */
interface Wanted {
  size?: number;
  from?: number;
  name?: string;
  isUnread?: boolean;
}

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

/** One name for the two people, whoever looks. */
export const conversationKey = (a: string, b: string) => [a, b].sort().join('_');

const between = (a: string, b: string) =>
  `and(sender_id.eq.${quoted(a)},recipient_id.eq.${quoted(b)}),and(sender_id.eq.${quoted(b)},recipient_id.eq.${quoted(a)})`;

/** What the backend takes of one message. */
const MOST_LETTERS = 4000;

/** How much of a conversation stays on the device. */
const KEPT_MESSAGES = 50;

const PAUSE_MS = 500;
const turns = new Map<string, Promise<void>>();

/** What is sent to one person goes one after the other, in order and with a pause, however quickly it was written. */
function inTurn<T>(pair: string, write: () => Promise<T>): Promise<T> {
  let begun = 0;
  const writing = (turns.get(pair) ?? Promise.resolve()).then(() => {
    begun = Date.now();
    return write();
  });
  const turn = writing
    .catch(() => {})
    .then(() => new Promise<void>((resolve) => setTimeout(resolve, begun + PAUSE_MS - Date.now())))
    .then(() => {
      if (turns.get(pair) === turn) turns.delete(pair);
    });
  turns.set(pair, turn);
  return writing;
}

const isPlain = ({ message_type, media_url, parent_id, event_id, latitude }: Partial<DirectMessage>) =>
  message_type === 'text' && !media_url && !parent_id && !event_id && latitude === null;

/** All that is said of a failure which the backend did not explain. */
export const NOT_STORED = 'Message send exhausted all tiers';

/** A line that died without a word holds up what was written after it no longer than this. */
const PATIENCE_MS = 10_000;
function patience() {
  const limit = new AbortController();
  setTimeout(() => limit.abort(), PATIENCE_MS);
  return limit.signal;
}

const byId = (id: string) =>
  backendClient.from('messages').select('*').eq('id', id).abortSignal(patience()).maybeSingle();

/** Every way sends the same id: an earlier attempt that arrived is found again instead of stored twice. */
async function store(row: Partial<DirectMessage> & Pick<DirectMessage, 'id' | 'sender_id' | 'recipient_id'>) {
  const insert = async () => {
    const answer = await backendClient
      .from('messages')
      .insert(row)
      .select('*')
      .abortSignal(patience())
      .single();
    return answer.error?.code === '23505' ? byId(row.id) : answer;
  };
  const call = () =>
    backendClient
      .rpc('send_message', {
        p_id: row.id,
        p_sender: row.sender_id,
        p_recipient: row.recipient_id,
        p_body: row.body as string,
        p_type: 'text',
      })
      .abortSignal(patience());
  const result = await resilient<Awaited<ReturnType<typeof insert>> | null>(
    isPlain(row) ? [insert, call as unknown as typeof insert] : [insert],
    { attemptsPerTier: 2, baseMs: 400, label: 'MessageManager.sendMessage' },
  );
  if (result?.data) return result.data as DirectMessage;
  throw new Error(refusalText(result?.error) ?? NOT_STORED);
}

/** How far the clocks of two phones may be apart. */
const CLOCKS_MS = 60_000;

/**
 * A copy comes from the partner's phone, not from the backend: it is taken as a plain text of theirs, of this
 * moment, and nothing else it says counts. What the user's other devices send is heard here too, and left to the
 * backend: anybody could say it in their name.
 */
function readCopy(copy: unknown, sender_id: string, recipient_id: string): DirectMessage | null {
  const { id, body, parent_id, created_at, ...said } = (copy ?? {}) as Record<string, unknown>;
  if (
    said.sender_id !== sender_id ||
    !isUuid(id) ||
    typeof body !== 'string' ||
    !body.trim() ||
    body.length > MOST_LETTERS
  )
    return null;
  const at = String(created_at);
  return {
    id,
    sender_id,
    recipient_id,
    body,
    message_type: 'text',
    media_url: null,
    parent_id: isUuid(parent_id) ? parent_id : null,
    event_id: null,
    latitude: null,
    longitude: null,
    is_request: false,
    request_accepted: true,
    delivered_at: at,
    read_at: null,
    deleted_at: null,
    reaction: null,
    created_at: Math.abs(Date.parse(at) - Date.now()) < CLOCKS_MS ? at : new Date().toISOString(),
  };
}

export const MessageManager = {
  /**
   * Answers the stored message once its turn came; raises an error whose text is meant for the user. The backend tells
   * the recipient.
   */
  send: (
    senderId: string,
    recipientId: string,
    text: string | null | undefined,
    options: SendOptions = {},
  ): Promise<DirectMessage> =>
    inTurn(`${senderId}_${recipientId}`, () =>
      store({
        id: options._pregenId ?? newId(),
        sender_id: senderId,
        recipient_id: recipientId,
        body: SecurityService.sanitizeContent(text).trim() || null,
        message_type: options.messageType ?? options.type ?? 'text',
        media_url: options.mediaUrl ?? null,
        parent_id: options.parent_id ?? null,
        event_id: options.event_id ?? null,
        latitude: options.latitude ?? null,
        longitude: options.longitude ?? null,
      }),
    ),

  /** Whether a message arrived after all: null when it did not, undefined when nobody could say. */
  find: (messageId: string) => callRead('MessageManager.find', () => byId(messageId)),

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

  /** One entry a partner, the latest conversation first; undefined when they could not be read. */
  async getConversations(
    userId: string | null | undefined,
    { size, from, name, isUnread }: Wanted = {},
  ): Promise<Conversation[] | undefined> {
    if (!userId) return [];
    const rows = await readTwice('MessageManager.getConversations', () =>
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
    return userId ? (await readUnread())?.messages : 0;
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
    const rows = await readTwice('MessageManager.fetchThread', () => {
      const thread = backendClient.from('messages').select('*').or(between(a, b)).is('deleted_at', null);
      const at = before && quoted(before.created_at);
      return (before ? thread.or(`created_at.lt.${at},and(created_at.eq.${at},id.lt.${before.id})`) : thread)
        .order('created_at', { ascending: false })
        .order('id', { ascending: false })
        .limit(limit);
    });
    return rows?.reverse();
  },

  keepThread: (a: string, b: string, rows: DirectMessage[]) =>
    ThreadCache.save(conversationKey(a, b), rows.slice(-KEPT_MESSAGES)),

  /** The end of the conversation as it was seen last: there at once, also offline and after a restart. */
  keptThread: (a: string, b: string) => ThreadCache.getStale<DirectMessage[]>(conversationKey(a, b)),

  markRead: (senderId: string, recipientId: string) =>
    callWrite(
      'MessageManager.markRead',
      [
        () =>
          backendClient
            .from('messages')
            .update({ read_at: new Date().toISOString() })
            .match({ sender_id: senderId, recipient_id: recipientId })
            .is('read_at', null),
      ],
      AGAIN,
    ),

  acceptRequest: (requesterId: string, accepterId: string) =>
    callWrite(
      'MessageManager.acceptRequest',
      [
        () =>
          backendClient
            .from('messages')
            .update({ request_accepted: true, is_request: false })
            .match({ sender_id: requesterId, recipient_id: accepterId })
            .select('id'),
      ],
      AGAIN,
    ),

  deleteMessage: (messageId: string, senderId: string) =>
    callWrite(
      'MessageManager.deleteMessage',
      [
        () =>
          backendClient
            .from('messages')
            .update({ deleted_at: new Date().toISOString() })
            .match({ id: messageId, sender_id: senderId })
            .select('id'),
      ],
      AGAIN,
    ),

  reactToMessage: (messageId: string, reaction: string | null) =>
    callWrite(
      'MessageManager.reactToMessage',
      [() => backendClient.from('messages').update({ reaction }).eq('id', messageId).select('id')],
      AGAIN,
    ),

  /**
   * The road between two open conversations: copies of stored messages that arrive before the live feed, and who
   * types. It belongs to people who have accepted each other; before that the backend keeps it closed.
   */
  openFastCopies(
    userId: string,
    partnerId: string,
    {
      onMessage,
      onTyping,
    }: { onMessage: (message: DirectMessage) => void; onTyping: (isTyping: boolean) => void },
  ) {
    const { joined, close } = openPrivateChannel(`dm_fast_${conversationKey(userId, partnerId)}`, {
      listen: (channel) =>
        channel
          .on('broadcast', { event: 'msg' }, ({ payload }) => {
            const message = readCopy(payload, partnerId, userId);
            if (message) onMessage(message);
          })
          .on('broadcast', { event: 'typing' }, ({ payload }) => {
            if (payload?.senderId === partnerId) onTyping(payload.isTyping === true);
          }),
    });
    // Lost without a word while the channel is not joined: the stored message follows anyway.
    const say = (event: string, payload: object) =>
      void joined()?.send({ type: 'broadcast', event, payload });
    return {
      /** Plain texts alone: all else comes from the backend, which has looked at it. */
      send({ id, sender_id, body, parent_id, created_at, ...rest }: DirectMessage) {
        if (isPlain({ ...rest, parent_id: null })) say('msg', { id, sender_id, body, parent_id, created_at });
      },
      sendTypingStatus: (isTyping: boolean) => say('typing', { senderId: userId, isTyping }),
      close,
    };
  },
};
