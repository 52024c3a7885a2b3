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

/** A page request: `size` rows after the last known one. */
export interface PageRequest<T> {
  size: number;
  after?: T;
  /** Number of loaded rows, for backends that page by offset. */
  from: number;
}

export interface Page<T> {
  rows: T[];
  total: number;
}

/** The first rows of a list on the device, available at once and offline. */
export interface PersistedList<T> {
  /**
   * Returns the stored rows. Called again with `hasFailed` if the request fails; then old rows are acceptable
   * too.
   */
  read: (hasFailed: boolean) => Promise<T[] | null | undefined> | T[] | null | undefined;
  /** Stores the loaded rows. `total` also counts rows that aren't loaded yet. */
  save: (rows: T[], total: number) => void;
}

/** For `order` and `idOf` see `RowOptions`. */
interface UsePagesOptions<T> extends Partial<RowOptions<T>> {
  /** Filter or sort order of the same data. The old rows stay visible until new ones arrive. */
  refetchKey?: string;
  /** Rows per page. */
  size?: number;
  /** Maximum number of rows per request. */
  maxRows?: number;
  /** Hides rows that don't belong to the list, even if the backend returns them. */
  isVisible?: (row: T) => boolean;
  persisted?: PersistedList<T>;
  /** For data without live updates: refetches when its cache key is invalidated instead of on every mount. */
  isCached?: boolean;
}

interface PagesState<T> {
  subject: string | null;
  /** The `refetchKey` of the loaded rows; undefined before the first response. */
  refetchKey?: string;
  state: LoadState;
  isReading: boolean;
  isRefreshing: boolean;
  /** The user has scrolled to the end of the loaded rows. */
  wantsMore: boolean;
  loaded: LoadedRows<T>;
}

type RowsChange<T> = (loaded: LoadedRows<T>) => LoadedRows<T>;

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
 * Loads a list page by page and keeps it up to date.
 * Example: `usePages('messages', ({ size, after }) => readMessages(size, after))`
 * - `read` returns the rows, fewer than `size` at the end, or a `Page` with a total; undefined means that it
 *   failed.
 * - A new `subject` resets the list; null loads nothing.
 * - Changes received during a request are applied to its result. Equal rows keep their identity.
 * - When the screen is shown again, the rows loaded so far are refetched.
 */
export function usePages<T extends object>(
  subject: string | null,
  read: (request: PageRequest<T>) => Promise<T[] | Page<T> | undefined>,
  options: UsePagesOptions<T> = {},
) {
  const { refetchKey = '', size = 40, maxRows = 1000, isVisible, persisted, isCached } = options;
  const rule: RowOptions<T> = {
    order: options.order,
    idOf: options.idOf ?? ((row) => (row as { id: RowId }).id),
  };
  const changes = useCacheRevision(isCached ? subject : null);
  const [storedState, setStoredState] = useState(() => initialState<T>(subject, isCached));
  const pagesState = storedState.subject === subject ? storedState : initialState<T>(subject, isCached);
  const { loaded, state, wantsMore } = pagesState;
  usePendingSection(subject !== null && state === 'loading' && !loaded.rows.length);
  const [hidden, setHidden] = useState<ReadonlySet<RowId>>(new Set());
  const isShown = (row: T) => !hidden.has(rule.idOf(row)) && (!isVisible || isVisible(row));
  const start = useLatest();
  /** Changes received since the running request started. */
  const changesSinceRequest = useRef<RowsChange<T>[] | null>(null);

  const load = async (isNext: boolean, isRefreshing = false) => {
    const isLatest = start();
    changesSinceRequest.current = [];
    const isSamePart = pagesState.refetchKey === refetchKey;
    const request = isNext
      ? { size, from: loaded.rows.length, after: loaded.rows.at(-1) }
      : { size: isSamePart ? Math.min(Math.max(size, loaded.rows.length), maxRows) : size, from: 0 };
    setStoredState((now) => ({
      ...(now.subject === subject ? now : pagesState),
      state: isSamePart && state === 'ready' ? 'ready' : 'loading',
      isReading: true,
      isRefreshing,
      wantsMore: now.wantsMore && isSamePart,
    }));
    const response = await read(request).catch(() => undefined);
    // Rows with another `refetchKey` don't count as loaded.
    const hasSome = loaded.rows.length > 0 && (isSamePart || pagesState.refetchKey === undefined);
    const old = response || hasSome ? undefined : await persisted?.read(true);
    if (!isLatest()) return;
    const laterChanges = changesSinceRequest.current ?? [];
    changesSinceRequest.current = null;
    const page = laterChanges.reduce(
      (all, change) => change(all),
      response ? toLoadedRows(response, request) : { rows: old ?? [], hasMore: false },
    );
    const done = { refetchKey, isReading: false, isRefreshing: false };
    if (!response)
      return setStoredState((now) => ({
        ...now,
        ...done,
        state: 'error',
        loaded: hasSome ? now.loaded : page,
      }));
    const mergePage = (before: LoadedRows<T>) => {
      if (isNext) return appendPage(before, page, rule);
      return isSamePart ? mergeFirstPage(before, page, rule) : page;
    };
    if (isCached && subject !== null) QueryCache.set(subject, mergePage(loaded), CACHE_TTL_MS);
    setStoredState((now) => ({
      ...now,
      ...done,
      state: 'ready',
      // If all new rows are hidden, the end of the list is still in view.
      wantsMore: now.wantsMore && !(isNext && page.rows.some(isShown)),
      loaded: mergePage(now.loaded),
    }));
  };

  const onShown = useEffectEvent(() => {
    if (subject === null) return;
    if (!isCached || pagesState.refetchKey !== refetchKey || !QueryCache.get(subject)) void load(false);
  });
  useEffect(() => onShown(), [subject, refetchKey, changes]);

  const recall = useEffectEvent(async () => {
    const rows = await persisted?.read(false);
    if (!rows?.length) return;
    setStoredState((now) => {
      const isKnown = now.subject !== subject || now.loaded.rows.length || now.refetchKey !== undefined;
      return isKnown ? now : { ...now, loaded: { rows, hasMore: false } };
    });
  });
  useEffect(() => void recall(), [subject]);

  // Includes rows added since the last request.
  const total = loaded.total ?? loaded.rows.length + Number(loaded.hasMore);
  const persistRows = useEffectEvent(() => persisted?.save(loaded.rows, total));
  const isRead = state === 'ready';
  useEffect(() => {
    if (isRead) persistRows();
  }, [isRead, loaded]);

  const rows = loaded.rows.every(isShown) ? loaded.rows : loaded.rows.filter(isShown);
  // The end may come into view during another request. If all loaded rows are hidden, the user can't scroll,
  // so load more here.
  const isDue = (wantsMore || !rows.length) && isRead && !pagesState.isReading && loaded.hasMore;
  const loadMore = useEffectEvent(() => load(true));
  useEffect(() => {
    if (isDue) void loadMore();
  }, [isDue]);
  useWhenOnline(() => {
    if (state === 'error') void load(false);
  });
  const reload = useReload(pagesState.isReading || isDue, () => void (subject !== null && load(false)));

  const applyChange = (change: RowsChange<T>) => {
    changesSinceRequest.current?.push(change);
    setStoredState((now) => {
      const next = now.subject === subject ? change(now.loaded) : now.loaded;
      return next === now.loaded ? now : { ...now, loaded: next };
    });
  };

  return {
    // An empty state would be wrong while more rows can be loaded.
    state: isRead && !rows.length && loaded.hasMore ? 'loading' : state,
    rows,
    /**
     * The backend's total without hidden rows. If there is none, the number of loaded rows, plus one if there
     * are more.
     */
    total: total - (loaded.rows.length - rows.length),
    hasMore: loaded.hasMore,
    /** The `refetchKey` of the loaded rows. */
    loadedKey: pagesState.refetchKey,
    /** A request is running, even if `state` is unchanged. */
    isReading: pagesState.isReading,
    isRefreshing: pagesState.isRefreshing,
    reload,
    /** Like `reload`, for pull to refresh. */
    refresh: () => void load(false, true),
    /**
     * Loads the next page if there is one. Lists call this on every render near the end, so repeated calls
     * are ignored.
     */
    more() {
      if (!wantsMore) setStoredState((now) => (now.wantsMore ? now : { ...now, wantsMore: true }));
    },
    /** Adds or moves a row: to its sorted position, or to the start without `order`. */
    add: (row: T) => applyChange((all) => upsertRow(all, row, rule)),
    /** Adds a newly stored row. An existing row is kept, because it may have newer data. */
    addNew: (row: T) => applyChange((all) => addMissingRow(all, row, rule)),
    /** Merges new values into a row, or maps all rows. */
    change: (next: Partial<T> | ((row: T) => T)) => applyChange((all) => patchRows(all, next, rule)),
    remove: (id: RowId) => applyChange((all) => withoutRow(all, id, rule)),
    /** Hides a row while its deletion is being stored. Returns a function that shows it again. */
    hide(id: RowId) {
      setHidden((now) => new Set(now).add(id));
      return () => setHidden((now) => new Set([...now].filter((hiddenId) => hiddenId !== id)));
    },
  };
}

export type PagedList<T extends object> = ReturnType<typeof usePages<T>>;
