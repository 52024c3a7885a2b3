import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { DAY_MS } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { ChatManager, type StoredChatMessage } from '../../data/messages/chatManager';
import { PanicMode } from '../../data/people/panicMode';
import { SoundFX } from '../../device/soundFx';
import { isViewingEventChat } from '../../shell/visibleScreen';

interface RoomMessage {
  /** Id of the event. */
  room: string;
  sender_id: string;
  body: string;
  parent_id: string | null;
}

/** Queue of unsent messages in event rooms. */
export const roomOutbox = createOutbox<RoomMessage, StoredChatMessage>({
  name: 'line',
  queueOf: ({ room }) => room,
  holdsMs: DAY_MS,
  async deliver({ id, userId, room, body, parent_id }) {
    // Wait until the server has confirmed ghost mode: sending the message first would reveal the user's name.
    if (await pendingPrivacyChange.isPending(userId)) throw new Error(NO_CONNECTION);
    return ChatManager.send(room, userId, body, parent_id, id);
  },
  find: ({ id }) => ChatManager.find(id),
  onRefused({ room, reason }) {
    SoundFX.play('error');
    // An open room shows the error itself.
    if (!isViewingEventChat(room)) showToast(`Could not send: ${reason}`, 'error');
  },
});

// Retry as soon as ghost mode is active: the message may be a call for help.
PanicMode.watch(() => {
  if (PanicMode.get()?.state !== 'gone') return;
  for (const { id, reason } of roomOutbox.all()) if (reason === NO_CONNECTION) roomOutbox.retry(id);
});
