/*
 * Puts author, content, time, delivery state and reaction of a message into one line of speech.
 */
import type { ThreadMessage } from '../thread';
import { fmtTime } from './dates';
import { wayOf } from './MessageMeta';

/** What a screen reader says of a whole message. */
export function spoken(message: ThreadMessage, author: string, isMine: boolean) {
  const what =
    message.message_type === 'image' ? 'Photo' : (message.body ?? (message.event_id ? 'Shared Yolv' : ''));
  const reaction = message.reaction && `reaction ${message.reaction}`;
  // For a partner's message the third fact is false, and the filter drops it.
  const facts = [what, fmtTime(message.created_at), isMine && wayOf(message).label, reaction];
  return `${author}: ${facts.filter(Boolean).join(', ')}`;
}
