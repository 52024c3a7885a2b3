import type { ThreadMessage } from './thread';

type Stored = Pick<ThreadMessage, 'id' | 'created_at'>;

/** By time, then by id: the same order on every screen. Times are finer than the language's own. */
export function newestFirst(a: Stored, b: Stored) {
  const apart = Date.parse(b.created_at) - Date.parse(a.created_at);
  if (apart) return apart;
  const [one, other] = a.created_at === b.created_at ? [a.id, b.id] : [a.created_at, b.created_at];
  return one < other ? 1 : -1;
}
