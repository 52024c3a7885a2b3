import type { DirectMessage } from '../../data/records';

export type Change = Pick<DirectMessage, 'id'> & Partial<DirectMessage>;

export interface Rows {
  /** Stored messages, oldest first, without a gap. */
  rows: DirectMessage[];
  hasOlder: boolean;
}

/** By time, then by id: the same order on every screen. Times are finer than the language's own. */
function inOrder(a: DirectMessage, b: DirectMessage) {
  const apart = Date.parse(a.created_at) - Date.parse(b.created_at);
  if (apart) return apart;
  const [one, other] = a.created_at === b.created_at ? [a.id, b.id] : [a.created_at, b.created_at];
  return one < other ? -1 : 1;
}

const isSame = (known: DirectMessage, next: Change) =>
  (Object.keys(next) as (keyof DirectMessage)[]).every((field) => known[field] === next[field]);

const sameRows = (known: DirectMessage[], next: DirectMessage[]) =>
  next.length === known.length && next.every((row, at) => row === known[at]) ? known : next;

/** Lays what changed over what is known; of other messages nothing is heard. */
export function withChanges(known: DirectMessage[], changes: Change[]): DirectMessage[] {
  const byId = new Map(changes.map((change) => [change.id, change]));
  const next = known
    .map((row) => {
      const change = byId.get(row.id);
      return !change || isSame(row, change) ? row : { ...row, ...change };
    })
    .filter(({ deleted_at }) => !deleted_at);
  return sameRows(known, next);
}

/** Takes in whole messages, by whatever road they came. What did not change stays the same object. */
export function withRows(known: DirectMessage[], arriving: DirectMessage[]): DirectMessage[] {
  const ids = new Set(known.map(({ id }) => id));
  const added = arriving.filter(({ id, deleted_at }) => !deleted_at && !ids.has(id));
  const changed = withChanges(known, arriving);
  return added.length ? [...changed, ...added].sort(inOrder) : changed;
}

/** What the backend says of the newest `asked` messages; what it leaves out among them is gone. */
export function withNewest({ rows: known, hasOlder }: Rows, page: DirectMessage[], asked: number): Rows {
  const isAll = page.length < asked;
  const ids = new Set(page.map(({ id }) => id));
  const still = known.filter(({ id }) => ids.has(id));
  // Without one that both know there may be a gap in between.
  const older = isAll || !still.length ? [] : known.filter((row) => inOrder(row, page[0]) < 0);
  return {
    rows: sameRows(known, withRows([...older, ...still], page)),
    hasOlder: !isAll && (!older.length || hasOlder),
  };
}

/** Where the two stand by what is stored between them. The backend marks all of it once they let each other in. */
export function requestOf(rows: Pick<DirectMessage, 'sender_id' | 'request_accepted'>[], userId: string) {
  if (!rows.length) return 'none';
  const mine = rows.filter(({ sender_id }) => sender_id === userId).length;
  if ((mine && mine < rows.length) || rows.some(({ request_accepted }) => request_accepted))
    return 'accepted';
  return mine ? 'pending' : 'incoming_request';
}
