import type { ThreadMessage } from '../thread';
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
  /** What it answers, and what that answered in turn: the oldest first, three at most. */
  quoted: ThreadMessage[];
}

export type Row = DayRow | MessageRow | { kind: 'typing'; key: string };

const TYPING: Row = { kind: 'typing', key: 'typing' };
const MOST_QUOTED = 3;

function quotedBy({ id, parent_id }: ThreadMessage, byId: Map<string, ThreadMessage>) {
  const quoted: ThreadMessage[] = [];
  let next = parent_id;
  while (next && next !== id && quoted.length < MOST_QUOTED) {
    const parent = byId.get(next);
    if (!parent || quoted.includes(parent)) break;
    quoted.unshift(parent);
    next = parent.parent_id;
  }
  return quoted;
}

const isSame = (one: ThreadMessage[], other: ThreadMessage[]) =>
  one.length === other.length && one.every((message, at) => message === other[at]);

/**
 * Makes the rows of one conversation. A message that has not changed, and quotes nothing that has, keeps its row: a
 * new one draws itself alone.
 */
export function createRows() {
  const made = new WeakMap<ThreadMessage, MessageRow>();
  const days = new Map<string, DayRow>();

  const rowOf = (message: ThreadMessage, byId: Map<string, ThreadMessage>) => {
    const quoted = quotedBy(message, byId);
    const known = made.get(message);
    if (known && isSame(known.quoted, quoted)) return known;
    const row: MessageRow = { kind: 'message', key: message.id, message, quoted };
    made.set(message, row);
    return row;
  };

  const dayRow = (key: string, at: string) => {
    const row = days.get(key) ?? { kind: 'day', key, at };
    days.set(key, row);
    return row;
  };

  return (messages: ThreadMessage[], isTyping: boolean, hasOlder = false): Row[] => {
    const byId = new Map(messages.map((message) => [message.id, message]));
    const rows: Row[] = [];
    const seen = new Map<string, number>();
    let last = '';
    for (const message of messages) {
      const day = dayOf(message.created_at);
      if (day !== last) {
        // One that could not be sent yesterday stands below those of today.
        const times = (seen.get(day) ?? 0) + 1;
        seen.set(day, times);
        // Older ones of the same day may follow above: a line that moves away would take the reader's place along.
        if (last || !hasOlder) rows.push(dayRow(`${day}_${times}`, message.created_at));
        last = day;
      }
      rows.push(rowOf(message, byId));
    }
    if (isTyping) rows.push(TYPING);
    return rows;
  };
}
