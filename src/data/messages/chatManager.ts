import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { withRetry } from '../../core/backend/resilient';
import { SecurityService } from '../../core/backend/security';
import { newId } from '../../core/text/ids';
import { dataOrThrow } from '../kit/dataOrThrow';
import { openPrivateChannel } from '../kit/privateChannel';
import { refusalText } from '../kit/refusal';
import type { PersonCard } from '../people/personCard';
import type { ColumnsIn, Row } from '../records';

const MESSAGE_COLUMNS = 'id, message, created_at, reply_to, pinned, writer';
/** A line as everybody hears it. Who hides behind `writer` is told to each by `readWriters`, or with `fetchMessages`. */
export type StoredChatMessage = Pick<Row<'event_chat_messages'>, ColumnsIn<typeof MESSAGE_COLUMNS>>;

export interface ChatAuthor extends PersonCard {
  /** The event's author. */
  is_host: boolean;
  is_moderator: boolean;
  /** The reader has blocked them. */
  is_silenced: boolean;
}
export type ChatMessage = StoredChatMessage & { profiles: ChatAuthor };
export type PinnedMessage = Pick<StoredChatMessage, 'id' | 'message'>;

/** What became of a line, and what is pinned now. */
export interface MessageChange {
  id: string;
  pinned: boolean;
  deleted: boolean;
  banner: PinnedMessage | null;
}

interface ChatRoomHandlers {
  onLine: (line: StoredChatMessage) => void;
  onChange: (change: MessageChange) => void;
  /** How many are in the room. What they say of themselves is not heard: anybody could say anything. */
  onPeople: (count: number) => void;
  /** The room is joined, for the first time or again: lines may have gone by before. */
  onJoin: () => void;
}

const NOT_ALLOWED = 'You are not allowed to chat in this event.';
const TOO_SHORT = 'Message is too short (min 1 chars).';

export const ChatManager = {
  /** Who may write there is counted, without a name. Answers how to leave. */
  subscribe(eventId: string, { onLine, onChange, onPeople, onJoin }: ChatRoomHandlers, isCounted: boolean) {
    const { close } = openPrivateChannel(`event_chat:${eventId}`, {
      // One key a device: entries that share a key are not told apart when one of them leaves.
      presenceKey: newId(),
      listen: (channel) =>
        channel
          .on('broadcast', { event: 'new' }, ({ payload }) => onLine(payload as StoredChatMessage))
          .on('broadcast', { event: 'update' }, ({ payload }) => onChange(payload as MessageChange))
          .on('presence', { event: 'sync' }, () => onPeople(Object.keys(channel.presenceState()).length)),
      onJoin(channel) {
        if (isCounted) void channel.track({});
        onJoin();
      },
    });
    return close;
  },

  /** The newest lines, or those before a known one, the newest first; undefined when they could not be read. */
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

  /** The line that stands above all others. */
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

  /** Whether a line has arrived: null when not, undefined when nobody could say. */
  async find(id: string): Promise<StoredChatMessage | null | undefined> {
    const rows = await callRead('ChatManager.find', () =>
      backendClient.from('event_chat_messages').select(MESSAGE_COLUMNS).eq('id', id),
    );
    return rows ? (rows[0] ?? null) : undefined;
  },

  /** Raises errors whose texts are meant for the user. */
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
    // Nothing but markup leaves nothing to send.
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

  /** The backend notes who pinned it. */
  async setPinned(messageId: string, pinned: boolean): Promise<void> {
    await updateMessage(messageId, { pinned });
  },
};

/** Why a line was refused. Whether it is for a block is told to nobody. */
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
  // Once more changes nothing: a lost answer is asked for again.
  const [row] = await withRetry(write, { maxAttempts: 2 });
  const isDone =
    row && (values.deleted === undefined || row.deleted) && (values.pinned ?? row.pinned) === row.pinned;
  if (!isDone) throw new Error('You may not change this message.');
}
