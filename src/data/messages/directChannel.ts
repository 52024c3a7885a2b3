import { isUuid } from '../../core/text/sanitize';
import { openPrivateChannel } from '../kit/privateChannel';
import type { DirectMessage } from '../records';
import { conversationKey } from './messageManager';
import { isPlainTextMessage } from './sendMessage';

/** Maximum length in the backend. */
const MAX_TEXT_LENGTH = 4000;

/** Maximum clock difference between two devices. */
const MAX_CLOCK_SKEW_MS = 60_000;

/**
 * Validates a message copy from the partner's device: accepts only plain text and replaces an implausible
 * time. Copies in the user's own name are ignored, because any client could send them.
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
 * Opens a direct channel between two open conversations, for typing status and for copies that arrive before
 * the database change. The backend allows it only for people who have accepted each other.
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
  // Broadcasts are dropped while the channel isn't joined, because the stored message arrives anyway.
  const send = (event: string, payload: object) =>
    void getJoinedChannel()?.send({ type: 'broadcast', event, payload });
  return {
    /** Sends plain texts only. The backend must check all other content first. */
    send({ id, sender_id, body, parent_id, created_at, ...rest }: DirectMessage) {
      if (isPlainTextMessage({ ...rest, parent_id: null }))
        send('msg', { id, sender_id, body, parent_id, created_at });
    },
    sendTypingStatus: (isTyping: boolean) => send('typing', { senderId: userId, isTyping }),
    close,
  };
}
