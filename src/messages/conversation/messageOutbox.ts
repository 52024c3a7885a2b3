import { storage } from '../../core/store/storage';
import { messageOf } from '../../core/text/mask';
import { DAY_MS, formatTimeOfDay } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import type { PickedFile } from '../../data/kit/storeMedia';
import { unsentKey } from '../../data/kit/unsentKey';
import type { UnsentEntry } from '../../data/kit/unsentStore';
import { MessageManager } from '../../data/messages/messageManager';
import { type MessageType, SEND_FAILED } from '../../data/messages/sendMessage';
import { blockOutbox } from '../../data/people/blockOutbox';
import type { DirectMessage } from '../../data/records';
import { haptics } from '../../device/haptics';
import { SoundFX } from '../../device/soundFx';
import { isViewingConversation } from '../../shell/visibleScreen';

type OutgoingMessage = Omit<DirectMessage, 'id' | 'created_at'>;

/** Default values of columns that the backend sets. */
const MESSAGE_DEFAULTS = {
  body: null,
  message_type: 'text',
  media_url: null,
  parent_id: null,
  event_id: null,
  latitude: null,
  longitude: null,
  is_request: false,
  request_accepted: false,
  delivered_at: null,
  read_at: null,
  deleted_at: null,
  reaction: null,
};

/** Neutral error text: it must not reveal whether the recipient has blocked the user. */
const TRY_AGAIN_TEXT = 'Please try again';

/** Older location messages get their time added to the text. */
const CURRENT_POSITION_MS = 2 * 60_000;

/**
 * Returns the text of a message. A location that was sent late gets its time added, because the user may have
 * left.
 */
const bodyOf = ({ message_type, body, created_at }: UnsentEntry<OutgoingMessage>) =>
  message_type === 'location' && Date.now() - Date.parse(created_at) > CURRENT_POSITION_MS
    ? body!.replace(/^(My|Shared) location/, `My location at ${formatTimeOfDay(created_at)}`)
    : body;

/**
 * Returns whether blocking the recipient is still pending. Messages written before it may reveal the user's
 * location.
 */
const isBlockPending = async ({ userId, recipient_id }: UnsentEntry<OutgoingMessage>) =>
  blockOutbox.all().some(({ id }) => id === recipient_id) ||
  (await storage.get(unsentKey(userId, 'block', recipient_id))) !== null;

/** Queue of unsent direct messages. */
export const messageOutbox = createOutbox<OutgoingMessage, DirectMessage>({
  name: 'message',
  queueOf: ({ recipient_id }) => recipient_id,
  media: () => 'chat',
  holdsMs: DAY_MS,
  async deliver(message) {
    if (await isBlockPending(message)) throw new Error(NO_CONNECTION);
    return MessageManager.send(message.userId, message.recipient_id, bodyOf(message), {
      _pregenId: message.id,
      messageType: message.message_type as MessageType,
      mediaUrl: message.url,
      parent_id: message.parent_id,
      event_id: message.event_id,
      latitude: message.latitude,
      longitude: message.longitude,
    }).catch((error) => {
      throw messageOf(error) === SEND_FAILED ? new Error(TRY_AGAIN_TEXT) : error;
    });
  },
  find: ({ id }) => MessageManager.find(id),
  onRefused({ recipient_id, reason }) {
    SoundFX.play('error');
    // An open conversation shows the error itself.
    if (!isViewingConversation(recipient_id)) showToast(`Message failed: ${reason}`, 'error');
  },
});

blockOutbox.onStored((_, { id }) => {
  for (const message of messageOutbox.all()) if (message.recipient_id === id) messageOutbox.drop(message.id);
});

messageOutbox.onStored(() => {
  haptics.medium();
  SoundFX.play('messageSent');
});

interface PostOptions extends Partial<Omit<DirectMessage, 'created_at'>> {
  photo?: PickedFile;
}

/** Shows the message in the conversation at once and sends it in the background. */
export const queueMessage = (sender_id: string, recipient_id: string, { photo, ...fields }: PostOptions) =>
  messageOutbox.post(sender_id, { ...MESSAGE_DEFAULTS, sender_id, recipient_id, ...fields }, photo);

/**
 * Queues a message that the caller sends itself; the outbox sends it only if the app ends first. Call the
 * returned function to cancel.
 */
export const queueFallbackMessage = (
  sender_id: string,
  recipient_id: string,
  fields: { id: string; body: string },
) => messageOutbox.setAside(sender_id, { ...MESSAGE_DEFAULTS, sender_id, recipient_id, ...fields });
