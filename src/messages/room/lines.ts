import { tell } from '../../core/tell';
import { createOutbox } from '../../data/kit/outbox';
import { ChatManager, type StoredChatMessage } from '../../data/messages/chatManager';
import { SoundFX } from '../../device/soundFx';
import { isRoomInFront } from '../../shell/inFront';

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
  line: ({ room }) => room,
  deliver: ({ id, userId, room, body, parent_id }) => ChatManager.send(room, userId, body, parent_id, id),
  find: ({ id }) => ChatManager.find(id),
  onRefused({ room, reason }) {
    SoundFX.play('error');
    // In its room it says so itself.
    if (!isRoomInFront(room)) tell(`Could not send: ${reason}`, 'error');
  },
});
