import { storage } from '../../core/store/storage';
import { messageOf } from '../../core/text/mask';
import { DAY_MS, formatTimeOfDay } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import type { PickedFile } from '../../data/kit/storeMedia';
import { unsentKey } from '../../data/kit/unsentKey';
import type { Unsent } from '../../data/kit/unsentStore';
import { MessageManager } from '../../data/messages/messageManager';
import { type MessageType, SEND_FAILED } from '../../data/messages/sendMessage';
import { blockOutbox } from '../../data/people/blockOutbox';
import type { DirectMessage } from '../../data/records';
import { haptics } from '../../device/haptics';
import { SoundFX } from '../../device/soundFx';
import { isViewingConversation } from '../../shell/visibleScreen';

type OutgoingMessage = Omit<DirectMessage, 'id' | 'created_at'>;

/** What the backend says of a message once it is stored. */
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

/** Whether the backend was in trouble or somebody doesn't want to hear more is told to nobody. */
const TRY_AGAIN_TEXT = 'Please try again';

/** For so long somebody is about where they were. */
const CURRENT_POSITION_MS = 2 * 60_000;

/** A position that waited for a connection says of when it is: nobody looks for them there hours later. */
const bodyOf = ({ message_type, body, created_at }: Unsent<OutgoingMessage>) =>
  message_type === 'location' && Date.now() - Date.parse(created_at) > CURRENT_POSITION_MS
    ? body!.replace(/^(My|Shared) location/, `My location at ${formatTimeOfDay(created_at)}`)
    : body;

/** Whether a block waits for the same connection: what was written to them before may say where the user is. */
const isBlockPending = async ({ userId, recipient_id }: Unsent<OutgoingMessage>) =>
  blockOutbox.all().some(({ id }) => id === recipient_id) ||
  (await storage.get(unsentKey(userId, 'block', recipient_id))) !== null;

/** What one person has written and the backend doesn't have yet. */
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
    // In its conversation it says so itself.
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

/** Stands in the conversation at once and is sent behind. */
export const post = (sender_id: string, recipient_id: string, { photo, ...fields }: PostOptions) =>
  messageOutbox.post(sender_id, { ...MESSAGE_DEFAULTS, sender_id, recipient_id, ...fields }, photo);

/** For what its caller sends: it leaves from here if the app ends before the answered function was called. */
export const postIfAppEnds = (
  sender_id: string,
  recipient_id: string,
  fields: { id: string; body: string },
) => messageOutbox.setAside(sender_id, { ...MESSAGE_DEFAULTS, sender_id, recipient_id, ...fields });
