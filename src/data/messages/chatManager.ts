import { backendClient } from '../../core/backend/backendClient';
import { callRead, refusalText } from '../../core/backend/requests';
import { withRetry } from '../../core/backend/resilient';
import { SecurityService } from '../../core/backend/security';
import { newId } from '../../core/text/ids';
import { dataOrThrow } from '../kit/dataOrThrow';
import { openPrivateChannel } from '../kit/privateChannel';
import type { PersonCard } from '../people/personCard';
import type { ColumnsIn, Row } from '../records';

const MESSAGE_COLUMNS = 'id, message, created_at, reply_to, pinned, writer';
/**
 * A message as broadcast to the room. `writer` is an alias; `readWriters` or `fetchMessages` resolve it for
 * each viewer.
 */
export type StoredChatMessage = Pick<Row<'event_chat_messages'>, ColumnsIn<typeof MESSAGE_COLUMNS>>;

export interface ChatWriter extends PersonCard {
  /** The event's author. */
  is_host: boolean;
  is_moderator: boolean;
  /** The viewer has blocked this person. */
  is_silenced: boolean;
}
export type ChatMessage = StoredChatMessage & { profiles: ChatWriter };
export type PinnedMessage = Pick<StoredChatMessage, 'id' | 'message'>;

/** The new state of a message, and the pinned message. */
export interface MessageChange {
  id: string;
  pinned: boolean;
  deleted: boolean;
  banner: PinnedMessage | null;
}

interface ChatRoomHandlers {
  onMessage: (message: StoredChatMessage) => void;
  onChange: (change: MessageChange) => void;
  /** Number of people in the room. Their presence payload is ignored, because clients could send anything. */
  onPeople: (count: number) => void;
  /** Called on every join. Messages may have been missed before it. */
  onJoin: () => void;
}

const NOT_ALLOWED = 'You are not allowed to chat in this event.';
const TOO_SHORT = 'Message is too short (min 1 chars).';

export const ChatManager = {
  /**
   * Subscribes to the room. `isCounted` adds the user to its anonymous presence count. Returns an unsubscribe
   * function.
   */
  subscribe(
    eventId: string,
    { onMessage, onChange, onPeople, onJoin }: ChatRoomHandlers,
    isCounted: boolean,
  ) {
    const { close } = openPrivateChannel(`event_chat:${eventId}`, {
      // One presence key per device: Supabase can't tell entries with the same key apart when one of them
      // leaves.
      presenceKey: newId(),
      listen: (channel) =>
        channel
          .on('broadcast', { event: 'new' }, ({ payload }) => onMessage(payload as StoredChatMessage))
          .on('broadcast', { event: 'update' }, ({ payload }) => onChange(payload as MessageChange))
          .on('presence', { event: 'sync' }, () => onPeople(Object.keys(channel.presenceState()).length)),
      onJoin(channel) {
        if (isCounted) void channel.track({});
        onJoin();
      },
    });
    return close;
  },

  /**
   * Returns the newest messages or those before a given one, newest first; undefined if the request fails.
   */
  async fetchMessages(
    eventId: string,
    limit = 60,
    before?: { id: string; created_at: string },
  ): Promise<ChatMessage[] | undefined> {
    const rows = await callRead('ChatManager.fetchMessages', () =>
      backendClient.rpc('event_lines', {
        p_event_id: eventId,
        p_limit: limit,
        ...(before && { p_before: before.created_at, p_before_id: before.id }),
      }),
    );
    return (rows as unknown as ChatMessage[] | null) ?? undefined;
  },

  /** Returns the pinned message; null if there is none. */
  async readPinned(eventId: string): Promise<PinnedMessage | null | undefined> {
    const rows = await callRead('ChatManager.readPinned', () =>
      backendClient
        .from('event_chat_messages')
        .select('id, message')
        .eq('event_id', eventId)
        .eq('pinned', true)
        .order('created_at', { ascending: false })
        .limit(1),
    );
    return rows ? (rows[0] ?? null) : undefined;
  },

  async readWriters(eventId: string, writers: string[]) {
    const rows = await callRead('ChatManager.readWriters', () =>
      backendClient.rpc('room_writers', { p_event_id: eventId, p_writers: writers }),
    );
    return rows as unknown as Pick<ChatMessage, 'writer' | 'profiles'>[] | null;
  },

  /** Returns a stored message; null if there is none, undefined if the request fails. */
  async find(id: string): Promise<StoredChatMessage | null | undefined> {
    const rows = await callRead('ChatManager.find', () =>
      backendClient.from('event_chat_messages').select(MESSAGE_COLUMNS).eq('id', id),
    );
    return rows ? (rows[0] ?? null) : undefined;
  },

  /** Sends a message and returns it as stored. Throws errors with messages for the user. */
  async send(
    eventId: string,
    userId: string,
    text: string,
    replyTo: string | null = null,
    id = newId(),
  ): Promise<StoredChatMessage> {
    const limit = SecurityService.rateLimitCheck(`chat:${userId}:${eventId}`, { maxPerWindow: 20 });
    if (!limit.allowed) throw new Error(limit.message);
    if (SecurityService.isSpam(text))
      throw new Error('Message flagged as spam. Try again with different content.');
    const message = SecurityService.validateTextInput(text, { field: 'Message', minLen: 1, maxLen: 500 });
    // The text consisted only of markup, which was removed.
    if (!message.trim()) throw new Error(TOO_SHORT);
    const { data, error } = await backendClient
      .from('event_chat_messages')
      .insert({ id, event_id: eventId, user_id: userId, message, reply_to: replyTo })
      .select(MESSAGE_COLUMNS)
      .single();
    if (error) throw new Error(sendErrorOf(error));
    return data;
  },

  async deleteMessage(messageId: string): Promise<void> {
    await updateMessage(messageId, { deleted: true });
  },

  /** Pins or unpins a message. The backend records who pinned it. */
  async setPinned(messageId: string, pinned: boolean): Promise<void> {
    await updateMessage(messageId, { pinned });
  },
};

/** Returns why a message was rejected, without revealing a block. */
function sendErrorOf(error: { code: string; message: string }) {
  const reason = refusalText(error);
  if (error.code !== '42501') return reason ?? error.message;
  return reason && !/with this person/.test(reason) ? reason : NOT_ALLOWED;
}

async function updateMessage(messageId: string, values: { pinned?: boolean; deleted?: boolean }) {
  const write = () =>
    dataOrThrow(
      backendClient
        .from('event_chat_messages')
        .update(values)
        .eq('id', messageId)
        .select('id, deleted, pinned'),
    );
  // The update is idempotent, so retry after a lost response.
  const [row] = await withRetry(write, { maxAttempts: 2 });
  const isDone =
    row && (values.deleted === undefined || row.deleted) && (values.pinned ?? row.pinned) === row.pinned;
  if (!isDone) throw new Error('You may not change this message.');
}
