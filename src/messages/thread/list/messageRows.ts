import { isEqual } from '../../../core/isEqual';
import { reuseIfEqual } from '../../../data/kit/pageRows';
import type { MessageWriter, Thread, ThreadMessage } from '../thread';
import { localDayOf } from './messageDates';

export interface DayRow {
  kind: 'day';
  key: string;
  /** Any time on that day. */
  at: string;
}

export interface MessageRow {
  kind: 'message';
  key: string;
  message: ThreadMessage;
  /** Undefined until the profile is loaded. */
  writer?: MessageWriter;
  /**
   * Quoted message, after up to two earlier messages that it replied to. Rooms show only the quoted message.
   */
  quoted: ThreadMessage[];
  quotedWriter?: MessageWriter;
  /** First of a writer's consecutive messages; the name is shown above it. */
  isFirst: boolean;
  /** Last of a writer's consecutive messages; the picture is shown beside it. */
  isLast: boolean;
}

interface TypingRow {
  kind: 'typing';
  key: string;
  name: string;
}

export type Row = DayRow | MessageRow | TypingRow;

const MAX_QUOTED = 3;
const NO_MESSAGES: ThreadMessage[] = [];

function quotedMessagesOf(
  { id, parent_id }: ThreadMessage,
  byId: Map<string, ThreadMessage>,
  maxQuoted: number,
) {
  if (!parent_id) return NO_MESSAGES;
  const quoted: ThreadMessage[] = [];
  let next: string | null = parent_id;
  while (next && next !== id && quoted.length < maxQuoted) {
    const parent = byId.get(next);
    if (!parent || quoted.includes(parent)) break;
    quoted.unshift(parent);
    next = parent.parent_id;
  }
  return quoted;
}

const isSameRow = (previous: MessageRow, next: MessageRow) =>
  previous.isFirst === next.isFirst &&
  previous.isLast === next.isLast &&
  reuseIfEqual(previous.quoted, next.quoted) === previous.quoted &&
  isEqual(previous.writer, next.writer) &&
  isEqual(previous.quotedWriter, next.quotedWriter);

type RowsInput = Pick<Thread, 'messages' | 'writers' | 'hasOlder' | 'typing' | 'isRoom'>;

/**
 * Creates the rows of a conversation. Unchanged messages keep their row object, so that memoized rows don't
 * re-render.
 */
export function createMessageRows() {
  const rowByMessage = new WeakMap<ThreadMessage, MessageRow>();
  const days = new Map<string, DayRow>();
  let typingRow: TypingRow = { kind: 'typing', key: 'typing', name: '' };
  let previousRows: Row[] = [];

  const reuseRow = (row: MessageRow) => {
    const previousRow = rowByMessage.get(row.message);
    if (previousRow && isSameRow(previousRow, row)) return previousRow;
    rowByMessage.set(row.message, row);
    return row;
  };

  const dayRow = (key: string, at: string) => {
    const row = days.get(key) ?? { kind: 'day', key, at };
    days.set(key, row);
    return row;
  };

  return ({ messages, writers, hasOlder, typing, isRoom = false }: RowsInput): Row[] => {
    const byId = new Map(messages.map((message) => [message.id, message]));
    const dayAt = messages.map(({ created_at }) => localDayOf(created_at));
    const isGrouped = (at: number) =>
      isRoom && messages[at]?.sender_id === messages[at - 1]?.sender_id && dayAt[at] === dayAt[at - 1];
    const rows: Row[] = [];
    const dayCounts = new Map<string, number>();
    messages.forEach((message, index) => {
      const day = dayAt[index];
      if (day !== (dayAt[index - 1] ?? '')) {
        // An unsent message of yesterday is listed after today's, so a day can occur twice.
        const times = (dayCounts.get(day) ?? 0) + 1;
        dayCounts.set(day, times);
        // Hide the first date while older messages can load: moving the separator would shift the scroll
        // position.
        if (index || !hasOlder) rows.push(dayRow(`${day}_${times}`, message.created_at));
      }
      const quoted = quotedMessagesOf(message, byId, isRoom ? 1 : MAX_QUOTED);
      rows.push(
        reuseRow({
          kind: 'message',
          key: message.id,
          message,
          writer: writers[message.sender_id],
          quoted,
          quotedWriter: isRoom && quoted.length ? writers[quoted[0].sender_id] : undefined,
          isFirst: !isGrouped(index),
          isLast: !isGrouped(index + 1),
        }),
      );
    });
    if (typing) {
      if (typing !== typingRow.name) typingRow = { ...typingRow, name: typing };
      rows.push(typingRow);
    }
    // Reuse the array if nothing changed: near its end, the list scrolls down whenever it gets a new array.
    previousRows = reuseIfEqual(previousRows, rows);
    return previousRows;
  };
}
