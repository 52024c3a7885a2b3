import type { Pages } from '../data/kit/usePages';

/** A part of a list: what is known of it, and behind that what the backend finds further on. */
export function withSearchResults<T extends object>(
  list: Pages<T>,
  loadedRows: T[],
  searchPages: Pages<T>,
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
