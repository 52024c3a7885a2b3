import { NO_TEXT_LABEL } from '../../thread/message/ThreadContext';
import type { DirectThread } from '../directThread';

/** What the backend stores of one message. */
const MAX_MESSAGE_LENGTH = 4000;

/** The chosen messages as one text, in the order of the conversation. */
export function forwardText(
  { me, partner, messages }: Pick<DirectThread, 'me' | 'partner' | 'messages'>,
  selectedIds: ReadonlySet<string>,
  /** The recipient would read "You" as themselves. */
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

/** Why it can't be sent as one message; empty when it can. */
export function tooLongProblem(text: string) {
  const length = [...text].length;
  return length > MAX_MESSAGE_LENGTH
    ? `Too much to forward at once: ${length - MAX_MESSAGE_LENGTH} letters too long. Choose fewer messages.`
    : '';
}
