import { isUuid } from '../../core/text/sanitize';
import { openPrivateChannel } from '../kit/privateChannel';
import type { DirectMessage } from '../records';
import { conversationKey } from './messageManager';
import { isPlainText } from './sendMessage';

/** What the backend takes of one message. */
const MAX_TEXT_LENGTH = 4000;

/** How far the clocks of two phones may be apart. */
const MAX_CLOCK_SKEW_MS = 60_000;

/**
 * A copy comes from the partner's phone, not from the backend: it is taken as a plain text of theirs, of this
 * moment, and nothing else it says counts. What the user's other devices send is heard here too, and left to the
 * backend: anybody could say it in their name.
 */
function parseMessageCopy(copy: unknown, sender_id: string, recipient_id: string): DirectMessage | null {
  const { id, body, parent_id, created_at, ...sender } = (copy ?? {}) as Record<string, unknown>;
  if (
    sender.sender_id !== sender_id ||
    !isUuid(id) ||
    typeof body !== 'string' ||
    !body.trim() ||
    body.length > MAX_TEXT_LENGTH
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
    created_at: Math.abs(Date.parse(at) - Date.now()) < MAX_CLOCK_SKEW_MS ? at : new Date().toISOString(),
  };
}

/**
 * The road between two open conversations: copies of stored messages that arrive before the live feed, and who
 * types. It belongs to people who have accepted each other; before that the backend keeps it closed.
 */
export function openDirectChannel(
  userId: string,
  partnerId: string,
  {
    onMessage,
    onTyping,
  }: { onMessage: (message: DirectMessage) => void; onTyping: (isTyping: boolean) => void },
) {
  const { joined: getJoinedChannel, close } = openPrivateChannel(
    `dm_fast_${conversationKey(userId, partnerId)}`,
    {
      listen: (channel) =>
        channel
          .on('broadcast', { event: 'msg' }, ({ payload }) => {
            const message = parseMessageCopy(payload, partnerId, userId);
            if (message) onMessage(message);
          })
          .on('broadcast', { event: 'typing' }, ({ payload }) => {
            if (payload?.senderId === partnerId) onTyping(payload.isTyping === true);
          }),
    },
  );
  // Lost without a word while the channel is not joined: the stored message follows anyway.
  const say = (event: string, payload: object) =>
    void getJoinedChannel()?.send({ type: 'broadcast', event, payload });
  return {
    /** Plain texts alone: all else comes from the backend, which has looked at it. */
    send({ id, sender_id, body, parent_id, created_at, ...rest }: DirectMessage) {
      if (isPlainText({ ...rest, parent_id: null }))
        say('msg', { id, sender_id, body, parent_id, created_at });
    },
    sendTypingStatus: (isTyping: boolean) => say('typing', { senderId: userId, isTyping }),
    close,
  };
}
