import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { usePendingSection } from '../../core/hooks/revealOrder';
import { useLatest } from '../../core/hooks/useLatest';
import { useWhenOnline } from '../../device/network/useWhenOnline';
import type { LoadState } from '../../ui/ListStates';
import {
  addMissingRow,
  appendPage,
  type LoadedRows,
  mergeFirstPage,
  patchRows,
  type RowOptions,
  upsertRow,
  withoutRow,
} from './pageRows';
import { QueryCache } from './queryCache';
import { useCacheRevision } from './useCacheRevision';
import { useReload } from './useReload';

type RowId = string | number;

/** So many rows are asked for, behind the last one that is known. */
export interface PageRequest<T> {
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
export interface PersistedList<T> {
  /** Asked once more when nothing could be read: an old one is better than none. */
  read: (hasFailed: boolean) => Promise<T[] | null | undefined> | T[] | null | undefined;
  /** `total`: as the list tells it. */
  save: (rows: T[], total: number) => void;
}

/** None is needed. `order` and `idOf`: see `Rule`. */
interface UsePagesOptions<T> extends Partial<RowOptions<T>> {
  /** Another part of the same (what it is narrowed to): the former rows stay until others are there. */
  part?: string;
  /** Rows a page. */
  size?: number;
  /** More than these the backend doesn't answer at once. */
  maxRows?: number;
  /** What is known not to belong here is left out, whatever an answer says. */
  isVisible?: (row: T) => boolean;
  persisted?: PersistedList<T>;
  /** Nothing of it is heard live: it is read anew once `outdated` names its key, and not whenever one comes back. */
  isCached?: boolean;
}

interface PagesState<T> {
  subject: string | null;
  /** Which part was read; undefined before the first answer. */
  part?: string;
  state: LoadState;
  isReading: boolean;
  isRefreshing: boolean;
  /** The reader has come to the end of what is there. */
  wantsMore: boolean;
  loaded: LoadedRows<T>;
}

type RowsChange<T> = (known: LoadedRows<T>) => LoadedRows<T>;

const CACHE_TTL_MS = 30 * 60_000;
const NO_ROWS = { rows: [], hasMore: false };

const initialState = <T>(subject: string | null, isCached?: boolean): PagesState<T> => ({
  subject,
  state: 'loading',
  isReading: false,
  isRefreshing: false,
  wantsMore: false,
  loaded: (isCached && subject !== null && QueryCache.getStale<LoadedRows<T>>(subject)) || NO_ROWS,
});

function toLoadedRows<T>(response: T[] | Page<T>, { from, size }: PageRequest<T>): LoadedRows<T> {
  if (Array.isArray(response)) return { rows: response, hasMore: response.length >= size };
  return { ...response, hasMore: !!response.rows.length && from + response.rows.length < response.total };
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
  read: (asked: PageRequest<T>) => Promise<T[] | Page<T> | undefined>,
  options: UsePagesOptions<T> = {},
) {
  const { part = '', size = 40, maxRows = 1000, isVisible, persisted, isCached } = options;
  const rule: RowOptions<T> = {
    order: options.order,
    idOf: options.idOf ?? ((row) => (row as { id: RowId }).id),
  };
  const changes = useCacheRevision(isCached ? subject : null);
  const [storedState, setHeld] = useState(() => initialState<T>(subject, isCached));
  const pagesState = storedState.subject === subject ? storedState : initialState<T>(subject, isCached);
  const { loaded, state, wantsMore } = pagesState;
  usePendingSection(subject !== null && state === 'loading' && !loaded.rows.length);
  const [hidden, setHidden] = useState<ReadonlySet<RowId>>(new Set());
  const isShown = (row: T) => !hidden.has(rule.idOf(row)) && (!isVisible || isVisible(row));
  const start = useLatest();
  /** What was heard since the answer was asked for that is on its way. */
  const changesSinceRequest = useRef<RowsChange<T>[] | null>(null);

  const load = async (isNext: boolean, isRefreshing = false) => {
    const isLatest = start();
    changesSinceRequest.current = [];
    const isSamePart = pagesState.part === part;
    const request = isNext
      ? { size, from: loaded.rows.length, after: loaded.rows.at(-1) }
      : { size: isSamePart ? Math.min(Math.max(size, loaded.rows.length), maxRows) : size, from: 0 };
    setHeld((now) => ({
      ...(now.subject === subject ? now : pagesState),
      state: isSamePart && state === 'ready' ? 'ready' : 'loading',
      isReading: true,
      isRefreshing,
      wantsMore: now.wantsMore && isSamePart,
    }));
    const response = await read(request).catch(() => undefined);
    // What was read of another part says nothing about this one.
    const hasSome = loaded.rows.length > 0 && (isSamePart || pagesState.part === undefined);
    const old = response || hasSome ? undefined : await persisted?.read(true);
    if (!isLatest()) return;
    const meanwhile = changesSinceRequest.current ?? [];
    changesSinceRequest.current = null;
    const page = meanwhile.reduce(
      (all, change) => change(all),
      response ? toLoadedRows(response, request) : { rows: old ?? [], hasMore: false },
    );
    const done = { part, isReading: false, isRefreshing: false };
    if (!response)
      return setHeld((now) => ({ ...now, ...done, state: 'error', loaded: hasSome ? now.loaded : page }));
    const lay = (before: LoadedRows<T>) => {
      if (isNext) return appendPage(before, page, rule);
      return isSamePart ? mergeFirstPage(before, page, rule) : page;
    };
    if (isCached && subject !== null) QueryCache.set(subject, lay(loaded), CACHE_TTL_MS);
    setHeld((now) => ({
      ...now,
      ...done,
      state: 'ready',
      // Where nothing of it shows, the end is as near as before.
      wantsMore: now.wantsMore && !(isNext && page.rows.some(isShown)),
      loaded: lay(now.loaded),
    }));
  };

  const onShown = useEffectEvent(() => {
    if (subject === null) return;
    if (!isCached || pagesState.part !== part || !QueryCache.get(subject)) void load(false);
  });
  useEffect(() => onShown(), [subject, part, changes]);

  const recall = useEffectEvent(async () => {
    const rows = await persisted?.read(false);
    if (!rows?.length) return;
    setHeld((now) => {
      const isKnown = now.subject !== subject || now.loaded.rows.length || now.part !== undefined;
      return isKnown ? now : { ...now, loaded: { rows, hasMore: false } };
    });
  });
  useEffect(() => void recall(), [subject]);

  // With all that came since it was read.
  const total = loaded.total ?? loaded.rows.length + Number(loaded.hasMore);
  const persistRows = useEffectEvent(() => persisted?.save(loaded.rows, total));
  const isRead = state === 'ready';
  useEffect(() => {
    if (isRead) persistRows();
  }, [isRead, loaded]);

  const rows = loaded.rows.every(isShown) ? loaded.rows : loaded.rows.filter(isShown);
  // The end may come into view while something else is on its way. Where all is left out so far, nobody can scroll there.
  const isDue = (wantsMore || !rows.length) && isRead && !pagesState.isReading && loaded.hasMore;
  const readOn = useEffectEvent(() => load(true));
  useEffect(() => {
    if (isDue) void readOn();
  }, [isDue]);
  useWhenOnline(() => {
    if (state === 'error') void load(false);
  });
  const reload = useReload(pagesState.isReading || isDue, () => void (subject !== null && load(false)));

  const applyChange = (change: RowsChange<T>) => {
    changesSinceRequest.current?.push(change);
    setHeld((now) => {
      const next = now.subject === subject ? change(now.loaded) : now.loaded;
      return next === now.loaded ? now : { ...now, loaded: next };
    });
  };

  return {
    // "Nobody here" would be said of everybody who is still to be read.
    state: isRead && !rows.length && loaded.hasMore ? 'loading' : state,
    rows,
    /** As it is counted, without what is out of sight; else one more than is known while there are more. */
    total: total - (loaded.rows.length - rows.length),
    hasMore: loaded.hasMore,
    /** The part to which the rows belong. */
    part: pagesState.part,
    /** An answer is on its way, also while `state` stays what it was. */
    isReading: pagesState.isReading,
    isRefreshing: pagesState.isRefreshing,
    reload,
    /** The same, pulled down by hand. */
    refresh: () => void load(false, true),
    /** The reader nears the end: reads on, if there is more. A list says so with each new drawing: once is enough. */
    more() {
      if (!wantsMore) setHeld((now) => (now.wantsMore ? now : { ...now, wantsMore: true }));
    },
    /** Puts one in that came, or that moved: to its place in the order, else first. */
    add: (row: T) => applyChange((all) => upsertRow(all, row, rule)),
    /** Puts one in as it was when it was stored. One that is known has been told more since, however late this is heard. */
    addNew: (row: T) => applyChange((all) => addMissingRow(all, row, rule)),
    /** Lays a row's new values over it, or changes each in turn. */
    change: (next: Partial<T> | ((row: T) => T)) => applyChange((all) => patchRows(all, next, rule)),
    remove: (id: RowId) => applyChange((all) => withoutRow(all, id, rule)),
    /** Takes a row out of sight while its removal is stored; the answer puts it back in its place. */
    hide(id: RowId) {
      setHidden((now) => new Set(now).add(id));
      return () => setHidden((now) => new Set([...now].filter((hiddenId) => hiddenId !== id)));
    },
  };
}

export type Pages<T extends object> = ReturnType<typeof usePages<T>>;
