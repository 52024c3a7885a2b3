import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { DAY_MS } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { createOutbox, NO_CONNECTION } from '../../data/kit/outbox';
import { ChatManager, type StoredChatMessage } from '../../data/messages/chatManager';
import { PanicMode } from '../../data/people/panicMode';
import { SoundFX } from '../../device/soundFx';
import { isViewingEventChat } from '../../shell/visibleScreen';

interface Line {
  /** The event in whose room it is written. */
  room: string;
  sender_id: string;
  body: string;
  parent_id: string | null;
}

/** What one person has written in the rooms of events and the backend doesn't have yet. */
export const lines = createOutbox<Line, StoredChatMessage>({
  name: 'line',
  queueOf: ({ room }) => room,
  holdsMs: DAY_MS,
  async deliver({ id, userId, room, body, parent_id }) {
    // It would name them, in front of the word that hides them.
    if (await pendingPrivacyChange.isPending(userId)) throw new Error(NO_CONNECTION);
    return ChatManager.send(room, userId, body, parent_id, id);
  },
  find: ({ id }) => ChatManager.find(id),
  onRefused({ room, reason }) {
    SoundFX.play('error');
    // In its room it says so itself.
    if (!isViewingEventChat(room)) showToast(`Could not send: ${reason}`, 'error');
  },
});

// It may be a call for help: it leaves as soon as its writer is hidden.
PanicMode.watch(() => {
  if (PanicMode.get()?.state !== 'gone') return;
  for (const { id, reason } of lines.all()) if (reason === NO_CONNECTION) lines.retry(id);
});
