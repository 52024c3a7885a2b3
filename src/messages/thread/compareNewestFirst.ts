import type { ThreadMessage } from './thread';

type TimedRow = Pick<ThreadMessage, 'id' | 'created_at'>;

/** Sorts by time, then by id. Compares strings too, because `Date` drops the backend's microseconds. */
export function compareNewestFirst(a: TimedRow, b: TimedRow) {
  const difference = Date.parse(b.created_at) - Date.parse(a.created_at);
  if (difference) return difference;
  const [first, second] = a.created_at === b.created_at ? [a.id, b.id] : [a.created_at, b.created_at];
  return first < second ? 1 : -1;
}
