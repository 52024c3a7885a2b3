import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useReading } from '../../core/hooks/inTurn';
import { useLatest } from '../../core/hooks/useLatest';
import { useBackOnline } from '../../device/network/useBackOnline';
import type { LoadState } from '../../ui/ListStates';
import {
  type Known,
  type Rule,
  withBeginning,
  withChange,
  withNew,
  withNext,
  without,
  withRow,
} from './pageRows';
import { QueryCache } from './queryCache';
import { useOutdated } from './useOutdated';
import { useReload } from './useReload';

type Id = string | number;

/** So many rows are asked for, behind the last one that is known. */
export interface Asked<T> {
  size: number;
  after?: T;
  /** How many are known: for a backend that can only count them off. */
  from: number;
}

export interface Page<T> {
  rows: T[];
  /** How many there are in all. */
  total: number;
}

/** The beginning of a list on this device: there at once, also without a connection. */
export interface Kept<T> {
  /** Asked once more when nothing could be read: an old one is better than none. */
  read: (hasFailed: boolean) => Promise<T[] | null | undefined> | T[] | null | undefined;
  /** `total`: as the list tells it. */
  save: (rows: T[], total: number) => void;
}

/** None is needed. `order` and `idOf`: see `Rule`. */
interface Options<T> extends Partial<Rule<T>> {
  /** Another part of the same (what it is narrowed to): the former rows stay until others are there. */
  part?: string;
  /** Rows a page. */
  size?: number;
  /** More than these the backend doesn't answer at once. */
  most?: number;
  /** What is known not to belong here is left out, whatever an answer says. */
  shows?: (row: T) => boolean;
  kept?: Kept<T>;
  /** Nothing of it is heard live: it is read anew once `outdated` names its key, and not whenever one comes back. */
  isCached?: boolean;
}

interface Held<T> {
  subject: string | null;
  /** Which part was read; undefined before the first answer. */
  part?: string;
  state: LoadState;
  isReading: boolean;
  isRefreshing: boolean;
  /** The reader has come to the end of what is there. */
  wantsMore: boolean;
  known: Known<T>;
}

type Change<T> = (known: Known<T>) => Known<T>;

const FRESH_MS = 30 * 60_000;
const NOTHING = { rows: [], hasMore: false };

const begin = <T>(subject: string | null, isCached?: boolean): Held<T> => ({
  subject,
  state: 'loading',
  isReading: false,
  isRefreshing: false,
  wantsMore: false,
  known: (isCached && subject !== null && QueryCache.getStale<Known<T>>(subject)) || NOTHING,
});

function pageOf<T>(answer: T[] | Page<T>, { from, size }: Asked<T>): Known<T> {
  if (Array.isArray(answer)) return { rows: answer, hasMore: answer.length >= size };
  return { ...answer, hasMore: !!answer.rows.length && from + answer.rows.length < answer.total };
}

/**
 * A list that keeps up, however long it is:
 *
 *     const lines = usePages(`lines ${roomId}`, ({ size, after }) => Room.read(roomId, size, after));
 *     useRoomNews(roomId, { onLine: lines.add, onEdited: lines.change, onGone: lines.remove, onMissed: lines.reload });
 *     <FlashList data={lines.rows} onEndReached={lines.more} … />
 *
 * `read` answers rows, fewer than asked for at the end, or a `Page` where they are counted; undefined says that it
 * failed, which is never the same as nothing. Another `subject` begins anew, null asks for nothing. What is heard while
 * an answer is on its way is laid over it, and rows that say the same stay the same objects. Whoever comes back to the
 * screen finds the list read anew, as far as they had come.
 */
export function usePages<T extends object>(
  subject: string | null,
  read: (asked: Asked<T>) => Promise<T[] | Page<T> | undefined>,
  options: Options<T> = {},
) {
  const { part = '', size = 40, most = 1000, shows, kept, isCached } = options;
  const rule: Rule<T> = { order: options.order, idOf: options.idOf ?? ((row) => (row as { id: Id }).id) };
  const changes = useOutdated(isCached ? subject : null);
  const [stored, setHeld] = useState(() => begin<T>(subject, isCached));
  const held = stored.subject === subject ? stored : begin<T>(subject, isCached);
  const { known, state, wantsMore } = held;
  useReading(subject !== null && state === 'loading' && !known.rows.length);
  const [hidden, setHidden] = useState<ReadonlySet<Id>>(new Set());
  const isShown = (row: T) => !hidden.has(rule.idOf(row)) && (!shows || shows(row));
  const start = useLatest();
  /** What was heard since the answer was asked for that is on its way. */
  const heard = useRef<Change<T>[] | null>(null);

  const load = async (isNext: boolean, isRefreshing = false) => {
    const isLatest = start();
    heard.current = [];
    const isSamePart = held.part === part;
    const asked = isNext
      ? { size, from: known.rows.length, after: known.rows.at(-1) }
      : { size: isSamePart ? Math.min(Math.max(size, known.rows.length), most) : size, from: 0 };
    setHeld((now) => ({
      ...(now.subject === subject ? now : held),
      state: isSamePart && state === 'ready' ? 'ready' : 'loading',
      isReading: true,
      isRefreshing,
      wantsMore: now.wantsMore && isSamePart,
    }));
    const answer = await read(asked).catch(() => undefined);
    // What was read of another part says nothing about this one.
    const hasSome = known.rows.length > 0 && (isSamePart || held.part === undefined);
    const old = answer || hasSome ? undefined : await kept?.read(true);
    if (!isLatest()) return;
    const meanwhile = heard.current ?? [];
    heard.current = null;
    const page = meanwhile.reduce(
      (all, change) => change(all),
      answer ? pageOf(answer, asked) : { rows: old ?? [], hasMore: false },
    );
    const done = { part, isReading: false, isRefreshing: false };
    if (!answer)
      return setHeld((now) => ({ ...now, ...done, state: 'error', known: hasSome ? now.known : page }));
    const lay = (before: Known<T>) => {
      if (isNext) return withNext(before, page, rule);
      return isSamePart ? withBeginning(before, page, rule) : page;
    };
    if (isCached && subject !== null) QueryCache.set(subject, lay(known), FRESH_MS);
    setHeld((now) => ({
      ...now,
      ...done,
      state: 'ready',
      // Where nothing of it shows, the end is as near as before.
      wantsMore: now.wantsMore && !(isNext && page.rows.some(isShown)),
      known: lay(now.known),
    }));
  };

  const onShown = useEffectEvent(() => {
    if (subject === null) return;
    if (!isCached || held.part !== part || !QueryCache.get(subject)) void load(false);
  });
  useEffect(() => onShown(), [subject, part, changes]);

  const recall = useEffectEvent(async () => {
    const rows = await kept?.read(false);
    if (!rows?.length) return;
    setHeld((now) => {
      const isKnown = now.subject !== subject || now.known.rows.length || now.part !== undefined;
      return isKnown ? now : { ...now, known: { rows, hasMore: false } };
    });
  });
  useEffect(() => void recall(), [subject]);

  // With all that came since it was read.
  const total = known.total ?? known.rows.length + Number(known.hasMore);
  const keep = useEffectEvent(() => kept?.save(known.rows, total));
  const isRead = state === 'ready';
  useEffect(() => {
    if (isRead) keep();
  }, [isRead, known]);

  const rows = known.rows.every(isShown) ? known.rows : known.rows.filter(isShown);
  // The end may come into view while something else is on its way. Where all is left out so far, nobody can scroll there.
  const isDue = (wantsMore || !rows.length) && isRead && !held.isReading && known.hasMore;
  const readOn = useEffectEvent(() => load(true));
  useEffect(() => {
    if (isDue) void readOn();
  }, [isDue]);
  useBackOnline(() => {
    if (state === 'error') void load(false);
  });
  const reload = useReload(held.isReading || isDue, () => void (subject !== null && load(false)));

  const hear = (change: Change<T>) => {
    heard.current?.push(change);
    setHeld((now) => {
      const next = now.subject === subject ? change(now.known) : now.known;
      return next === now.known ? now : { ...now, known: next };
    });
  };

  return {
    // "Nobody here" would be said of everybody who is still to be read.
    state: isRead && !rows.length && known.hasMore ? 'loading' : state,
    rows,
    /** As it is counted, without what is out of sight; else one more than is known while there are more. */
    total: total - (known.rows.length - rows.length),
    hasMore: known.hasMore,
    /** The part to which the rows belong. */
    part: held.part,
    /** An answer is on its way, also while `state` stays what it was. */
    isReading: held.isReading,
    isRefreshing: held.isRefreshing,
    reload,
    /** The same, pulled down by hand. */
    refresh: () => void load(false, true),
    /** The reader nears the end: reads on, if there is more. A list says so with each new drawing: once is enough. */
    more() {
      if (!wantsMore) setHeld((now) => (now.wantsMore ? now : { ...now, wantsMore: true }));
    },
    /** Puts one in that came, or that moved: to its place in the order, else first. */
    add: (row: T) => hear((all) => withRow(all, row, rule)),
    /** Puts one in as it was when it was stored. One that is known has been told more since, however late this is heard. */
    addNew: (row: T) => hear((all) => withNew(all, row, rule)),
    /** Lays a row's new values over it, or changes each in turn. */
    change: (next: Partial<T> | ((row: T) => T)) => hear((all) => withChange(all, next, rule)),
    remove: (id: Id) => hear((all) => without(all, id, rule)),
    /** Takes a row out of sight while its removal is stored; the answer puts it back in its place. */
    hide(id: Id) {
      setHidden((now) => new Set(now).add(id));
      return () => setHidden((now) => new Set([...now].filter((one) => one !== id)));
    },
  };
}

export type Pages<T extends object> = ReturnType<typeof usePages<T>>;
