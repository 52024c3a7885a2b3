import { NO_TEXT_LABEL } from '../../thread/message/ThreadContext';
import type { DirectThread } from '../directThread';

/** The backend rejects longer messages. */
const MAX_MESSAGE_LENGTH = 4000;

/** Joins the selected messages into one text, in conversation order. */
export function forwardText(
  { me, partner, messages }: Pick<DirectThread, 'me' | 'partner' | 'messages'>,
  selectedIds: ReadonlySet<string>,
  /** The user's name. The recipient would read "You" as themselves. */
  myName: string | null | undefined,
) {
  const nameOf = (username: string | null | undefined) => `@${username || 'Raroz'}`;
  const name = nameOf(partner.username);
  const texts = messages
    .filter(({ id }) => selectedIds.has(id))
    .map(
      ({ sender_id, body }) => `> **${sender_id === me ? nameOf(myName) : name}**: ${body || NO_TEXT_LABEL}`,
    );
  return [`🔒 Shared messages from chat with ${name}:`, ...texts].join('\n');
}

/** Returns the problem if the text is too long for one message; else an empty string. */
export function tooLongProblem(text: string) {
  const length = [...text].length;
  return length > MAX_MESSAGE_LENGTH
    ? `Too much to forward at once: ${length - MAX_MESSAGE_LENGTH} letters too long. Choose fewer messages.`
    : '';
}
