import type { Pages } from '../data/kit/usePages';

/** A part of a list: what is known of it, and behind that what the backend finds further on. */
export function withFurther<T extends object>(
  list: Pages<T>,
  known: T[],
  further: Pages<T>,
  idOf: (row: T) => string,
) {
  const ids = new Set(known.map(idOf));
  return {
    ...list,
    rows: [...known, ...further.rows.filter((row) => !ids.has(idOf(row)))],
    state: further.state,
    more: further.more,
    reload() {
      list.reload();
      further.reload();
    },
    refresh() {
      list.refresh();
      further.reload();
    },
  };
}
