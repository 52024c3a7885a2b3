import { backendClient } from '../../core/backend/backendClient';
import { SecurityService } from '../../core/backend/security';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { newId } from '../../core/text/ids';
import { dataOf } from '../kit/dataOf';
import { openPrivateChannel } from '../kit/privateChannel';
import type { WithCard } from '../people/personCard';
import type { Answer, ColumnsIn, Row } from '../records';

/** What everybody may read of a line: who wrote it is told by `event_lines` alone. */
const STORED = 'id, message, created_at, reply_to, pinned, deleted';
export type StoredChatMessage = Pick<Row<'event_chat_messages'>, ColumnsIn<typeof STORED>>;
/** What changed of a message, to be laid over what is known: long texts that stayed as they were are missing. */
type ChangedRow = Pick<StoredChatMessage, 'id'> & Partial<StoredChatMessage>;
export type ChatChange =
  { type: 'new'; message: StoredChatMessage } | { type: 'update'; message: ChangedRow };

export type ChatMessage = WithCard<Answer<'event_lines'>[number]>;

export interface ChatPresence {
  user_id: string;
  username: string | null;
  avatar_url: string | null;
  online_at: string;
}

interface Room {
  presence: ReturnType<typeof openPrivateChannel>;
  me: ChatPresence | null;
  close: () => void;
}

/** Open rooms, one an event. */
const rooms = new Map<string, Room>();

const TOO_SHORT = 'Message is too short (min 1 chars).';
const NOT_ALLOWED = 'You are not allowed to chat in this event.';

export const ChatManager = {
  /** `onReturn` is called when messages may have been missed while the connection was away. */
  subscribe(
    eventId: string,
    onMessage?: ((change: ChatChange) => void) | null,
    onPresence?: ((people: ChatPresence[]) => void) | null,
    onReturn?: () => void,
  ) {
    ChatManager.unsubscribe(eventId);
    const name = `event_chat:${eventId}`;
    const closeRows = openRowFeed(
      name,
      (['INSERT', 'UPDATE'] as const).map((event) => ({
        table: 'event_chat_messages',
        event,
        filter: `event_id=eq.${eventId}`,
        onRow: ({ new: row }) =>
          onMessage?.(
            event === 'INSERT'
              ? { type: 'new', message: row as StoredChatMessage }
              : { type: 'update', message: row as ChangedRow },
          ),
      })),
      { reload: onReturn, resubscribe: true, missesNothing: true },
    );
    const presence = openPrivateChannel(name, {
      // One key a device: entries that share a key are not told apart when one of them leaves.
      presenceKey: newId(),
      listen: (channel) =>
        channel.on('presence', { event: 'sync' }, () =>
          onPresence?.(Object.values(channel.presenceState<ChatPresence>()).flat()),
        ),
      onJoin: (channel) => room.me && void channel.track(room.me),
    });
    const room: Room = {
      presence,
      me: null,
      close() {
        closeRows();
        presence.close();
      },
    };
    rooms.set(eventId, room);
    return () => {
      if (rooms.get(eventId) === room) ChatManager.unsubscribe(eventId);
    };
  },

  joinPresence(eventId: string, userId: string, username: string | null, avatarUrl: string | null) {
    const room = rooms.get(eventId);
    if (!room) return;
    room.me = { user_id: userId, username, avatar_url: avatarUrl, online_at: new Date().toISOString() };
    void room.presence.joined()?.track(room.me);
  },

  leavePresence(eventId: string) {
    const room = rooms.get(eventId);
    if (!room) return;
    room.me = null;
    void room.presence.joined()?.untrack();
  },

  unsubscribe(eventId: string) {
    rooms.get(eventId)?.close();
    rooms.delete(eventId);
  },

  /** The newest messages, oldest first. */
  fetchMessages: async (eventId: string, limit = 60): Promise<ChatMessage[]> =>
    (
      (await dataOf(
        backendClient.rpc('event_lines', { p_event_id: eventId, p_limit: limit }),
      )) as unknown as ChatMessage[]
    ).reverse(),

  /** Raises errors whose texts are meant for the user. */
  async send(
    eventId: string,
    userId: string,
    text: string,
    replyTo: string | null = null,
  ): Promise<StoredChatMessage> {
    const limit = SecurityService.rateLimitCheck(`chat:${userId}:${eventId}`, { maxPerWindow: 20 });
    if (!limit.allowed) throw new Error(limit.message);
    if (SecurityService.isSpam(text))
      throw new Error('Message flagged as spam. Try again with different content.');
    const message = SecurityService.validateTextInput(text, { field: 'Message', minLen: 1, maxLen: 500 });
    // Nothing but markup leaves nothing to send.
    if (!message.trim()) throw new Error(TOO_SHORT);
    const { data, error } = await backendClient
      .from('event_chat_messages')
      .insert({ event_id: eventId, user_id: userId, message, reply_to: replyTo })
      .select(STORED)
      .single();
    if (error) throw error.code === '42501' ? new Error(NOT_ALLOWED) : error;
    return data;
  },

  async deleteMessage(messageId: string): Promise<void> {
    await change(messageId, { deleted: true });
  },

  /** The backend notes who pinned it. */
  async setPinned(messageId: string, pinned: boolean): Promise<void> {
    await change(messageId, { pinned });
  },
};

async function change(messageId: string, values: Partial<StoredChatMessage>) {
  const { data, error } = await backendClient
    .from('event_chat_messages')
    .update(values)
    .eq('id', messageId)
    .select('id, deleted, pinned');
  if (error) throw error;
  const [row] = data;
  const isDone =
    row && (values.deleted === undefined || row.deleted) && (values.pinned ?? row.pinned) === row.pinned;
  if (!isDone) throw new Error('You may not change this message.');
}
