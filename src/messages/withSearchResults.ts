import type { PagedList } from '../data/kit/usePages';

/** Combines the loaded rows that match a filter with further matches from the backend. */
export function withSearchResults<T extends object>(
  list: PagedList<T>,
  loadedRows: T[],
  searchPages: PagedList<T>,
  idOf: (row: T) => string,
) {
  const ids = new Set(loadedRows.map(idOf));
  return {
    ...list,
    rows: [...loadedRows, ...searchPages.rows.filter((row) => !ids.has(idOf(row)))],
    state: searchPages.state,
    more: searchPages.more,
    reload() {
      list.reload();
      searchPages.reload();
    },
    refresh() {
      list.refresh();
      searchPages.reload();
    },
  };
}
