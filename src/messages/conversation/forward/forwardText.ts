import { WORDLESS } from '../../thread/message/ThreadScene';
import type { DirectThread } from '../directThread';

/** What the backend stores of one message. */
const MOST_LETTERS = 4000;

/** The chosen messages as one text, in the order of the conversation. */
export function forwardText(
  { me, partner, messages }: Pick<DirectThread, 'me' | 'partner' | 'messages'>,
  chosen: ReadonlySet<string>,
  /** The recipient would read "You" as themselves. */
  myName: string | null | undefined,
) {
  const nameOf = (username: string | null | undefined) => `@${username || 'Raroz'}`;
  const name = nameOf(partner.username);
  const lines = messages
    .filter(({ id }) => chosen.has(id))
    .map(({ sender_id, body }) => `> **${sender_id === me ? nameOf(myName) : name}**: ${body || WORDLESS}`);
  return [`🔒 Shared messages from chat with ${name}:`, ...lines].join('\n');
}

/** Why it can't be sent as one message; empty when it can. */
export function whyTooLong(text: string) {
  const length = [...text].length;
  return length > MOST_LETTERS
    ? `Too much to forward at once: ${length - MOST_LETTERS} letters too long. Choose fewer messages.`
    : '';
}
