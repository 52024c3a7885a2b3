import { isSame } from '../../../core/isSame';
import { keepSame } from '../../../data/kit/pageRows';
import type { Thread, ThreadMessage, Writer } from '../thread';
import { dayOf } from './dates';

export interface DayRow {
  kind: 'day';
  key: string;
  /** A moment of that day. */
  at: string;
}

export interface MessageRow {
  kind: 'message';
  key: string;
  message: ThreadMessage;
  /** Missing until their name is known. */
  writer?: Writer;
  /** What it answers, and what that answered in turn: the oldest first, three at most. In a room one, with its writer. */
  quoted: ThreadMessage[];
  quotedWriter?: Writer;
  /** Several messages of one writer share one name, over the first, and one face, beside the last. */
  isFirst: boolean;
  isLast: boolean;
}

interface TypingRow {
  kind: 'typing';
  key: string;
  name: string;
}

export type Row = DayRow | MessageRow | TypingRow;

const MOST_QUOTED = 3;
const NOTHING: ThreadMessage[] = [];

function quotedBy({ id, parent_id }: ThreadMessage, byId: Map<string, ThreadMessage>, most: number) {
  if (!parent_id) return NOTHING;
  const quoted: ThreadMessage[] = [];
  let next: string | null = parent_id;
  while (next && next !== id && quoted.length < most) {
    const parent = byId.get(next);
    if (!parent || quoted.includes(parent)) break;
    quoted.unshift(parent);
    next = parent.parent_id;
  }
  return quoted;
}

const isSameRow = (known: MessageRow, next: MessageRow) =>
  known.isFirst === next.isFirst &&
  known.isLast === next.isLast &&
  keepSame(known.quoted, next.quoted) === known.quoted &&
  isSame(known.writer, next.writer) &&
  isSame(known.quotedWriter, next.quotedWriter);

type Shown = Pick<Thread, 'messages' | 'writers' | 'hasOlder' | 'typing' | 'isRoom'>;

/**
 * Makes the rows of one conversation. A message keeps its row while nothing that it shows has changed: a new one draws
 * itself alone, and a name that comes later draws the messages of its writer.
 */
export function createRows() {
  const made = new WeakMap<ThreadMessage, MessageRow>();
  const days = new Map<string, DayRow>();
  let typingRow: TypingRow = { kind: 'typing', key: 'typing', name: '' };
  let shown: Row[] = [];

  const keep = (row: MessageRow) => {
    const known = made.get(row.message);
    if (known && isSameRow(known, row)) return known;
    made.set(row.message, row);
    return row;
  };

  const dayRow = (key: string, at: string) => {
    const row = days.get(key) ?? { kind: 'day', key, at };
    days.set(key, row);
    return row;
  };

  return ({ messages, writers, hasOlder, typing, isRoom = false }: Shown): Row[] => {
    const byId = new Map(messages.map((message) => [message.id, message]));
    const dayAt = messages.map(({ created_at }) => dayOf(created_at));
    const isTogether = (at: number) =>
      isRoom && messages[at]?.sender_id === messages[at - 1]?.sender_id && dayAt[at] === dayAt[at - 1];
    const rows: Row[] = [];
    const seen = new Map<string, number>();
    messages.forEach((message, at) => {
      const day = dayAt[at];
      if (day !== (dayAt[at - 1] ?? '')) {
        // One that could not be sent yesterday stands below those of today.
        const times = (seen.get(day) ?? 0) + 1;
        seen.set(day, times);
        // Older ones of the same day may follow above: a line that moves away would take the reader's place along.
        if (at || !hasOlder) rows.push(dayRow(`${day}_${times}`, message.created_at));
      }
      const quoted = quotedBy(message, byId, isRoom ? 1 : MOST_QUOTED);
      rows.push(
        keep({
          kind: 'message',
          key: message.id,
          message,
          writer: writers[message.sender_id],
          quoted,
          quotedWriter: isRoom && quoted.length ? writers[quoted[0].sender_id] : undefined,
          isFirst: !isTogether(at),
          isLast: !isTogether(at + 1),
        }),
      );
    });
    if (typing) {
      if (typing !== typingRow.name) typingRow = { ...typingRow, name: typing };
      rows.push(typingRow);
    }
    // Near its end the list scrolls there whenever it gets another array.
    shown = keepSame(shown, rows);
    return shown;
  };
}
