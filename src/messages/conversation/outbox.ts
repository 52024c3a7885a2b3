import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { clockText, DAY } from '../../core/time/time';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import type { PickedFile } from '../../data/kit/storeMedia';
import type { Unsent } from '../../data/kit/unsent';
import { unsentKey } from '../../data/kit/unsentKey';
import { MessageManager } from '../../data/messages/messageManager';
import { type MessageType, NOT_STORED } from '../../data/messages/sendMessage';
import { newBlocks } from '../../data/people/newBlocks';
import type { DirectMessage } from '../../data/records';
import { haptics } from '../../device/haptics';
import { SoundFX } from '../../device/soundFx';
import { isConversationInFront } from '../../shell/inFront';

type Written = Omit<DirectMessage, 'id' | 'created_at'>;

/** What the backend says of a message once it is stored. */
const UNSTORED = {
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
const UNSAID = 'Please try again';

/** For so long somebody is about where they were. */
const HOLDS_MS = 2 * 60_000;

/** A position that waited for a connection says of when it is: nobody looks for them there hours later. */
const bodyOf = ({ message_type, body, created_at }: Unsent<Written>) =>
  message_type === 'location' && Date.now() - Date.parse(created_at) > HOLDS_MS
    ? body!.replace(/^(My|Shared) location/, `My location at ${clockText(created_at)}`)
    : body;

/** Whether a block waits for the same connection: what was written to them before may say where the user is. */
const isBlocking = async ({ userId, recipient_id }: Unsent<Written>) =>
  newBlocks.all().some(({ id }) => id === recipient_id) ||
  (await storage.get(unsentKey(userId, 'block', recipient_id))) !== null;

/** What one person has written and the backend doesn't have yet. */
export const outbox = createOutbox<Written, DirectMessage>({
  name: 'message',
  line: ({ recipient_id }) => recipient_id,
  media: () => 'chat',
  holdsMs: DAY,
  async deliver(message) {
    if (await isBlocking(message)) throw new Error(NO_CONNECTION);
    return MessageManager.send(message.userId, message.recipient_id, bodyOf(message), {
      _pregenId: message.id,
      messageType: message.message_type as MessageType,
      mediaUrl: message.url,
      parent_id: message.parent_id,
      event_id: message.event_id,
      latitude: message.latitude,
      longitude: message.longitude,
    }).catch((error) => {
      throw messageOf(error) === NOT_STORED ? new Error(UNSAID) : error;
    });
  },
  find: ({ id }) => MessageManager.find(id),
  onRefused({ recipient_id, reason }) {
    SoundFX.play('error');
    // In its conversation it says so itself.
    if (!isConversationInFront(recipient_id)) tell(`Message failed: ${reason}`, 'error');
  },
});

newBlocks.onStored((_, { id }) => {
  for (const message of outbox.all()) if (message.recipient_id === id) outbox.drop(message.id);
});

outbox.onStored(() => {
  haptics.medium();
  SoundFX.play('messageSent');
});

interface Given extends Partial<Omit<DirectMessage, 'created_at'>> {
  photo?: PickedFile;
}

/** Stands in the conversation at once and is sent behind. */
export const post = (sender_id: string, recipient_id: string, { photo, ...fields }: Given) =>
  outbox.post(sender_id, { ...UNSTORED, sender_id, recipient_id, ...fields }, photo);

/** For what its caller sends: it leaves from here if the app ends before the answered function was called. */
export const setAside = (sender_id: string, recipient_id: string, fields: { id: string; body: string }) =>
  outbox.setAside(sender_id, { ...UNSTORED, sender_id, recipient_id, ...fields });
