/*
 * Builds one line of text for a message: the author with badges, a colon, then content, time,
 * delivery status, reaction and pin.
 */
import { fmtTime } from '../list/messageDates';
import type { MessageWriter, ThreadMessage } from '../thread';
import { deliveryStatusOf } from './MessageMeta';

export function messageLabelOf(message: ThreadMessage, writer: MessageWriter | undefined, isMine: boolean) {
  const author = isMine ? 'You' : (writer?.name ?? 'Raroz');
  // An image reads as "Photo" even with a body. Only a null or undefined body falls back to the
  // event text.
  const what =
    message.message_type === 'image' ? 'Photo' : (message.body ?? (message.event_id ? 'Shared Yolv' : ''));
  const reaction = message.reaction && `reaction ${message.reaction}`;
  const pinned = message.isPinned && 'pinned';
  const facts = [
    what,
    fmtTime(message.created_at),
    isMine && deliveryStatusOf(message)?.label,
    reaction,
    pinned,
  ];
  // A writer who is both host and moderator is named only as host.
  const role = writer?.isHost ? 'host' : writer?.isModerator && 'moderator';
  const name = [author, writer?.isVerified && 'verified', role].filter(Boolean).join(', ');
  return `${name}: ${facts.filter(Boolean).join(', ')}`;
}
