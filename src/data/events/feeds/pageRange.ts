export const PAGE_SIZE = 30;
const OWN_PAGE_SIZE = 200;
/** Small, because the first card waits for this page. */
export const FIRST_PAGE_SIZE = 24;
const NEXT_PAGE_SIZE = 60;
/**
 * Number of rows that each page shares with the previous one, so that none is skipped when an earlier event
 * is deleted.
 */
const PAGE_OVERLAP = 4;

/** Returns whether a list is sorted by day. All others are ranked. */
export const isSortedByDay = (mode: string | undefined) => mode === 'upcoming' || mode === 'mine';

/** Returns the first and last row index of a page. */
export function pageRange(mode: string | undefined, page = 0): [from: number, to: number] {
  if (mode !== 'upcoming') {
    const size = mode === 'mine' ? OWN_PAGE_SIZE : PAGE_SIZE;
    return [page * size, (page + 1) * size - 1];
  }
  const end = FIRST_PAGE_SIZE + page * NEXT_PAGE_SIZE;
  return [page ? end - NEXT_PAGE_SIZE - PAGE_OVERLAP : 0, end - 1];
}

/** Returns the number of rows of a full page. Fewer rows mean that it is the last one. */
export function pageSize(mode: string | undefined, page?: number) {
  const [from, to] = pageRange(mode, page);
  return to - from + 1;
}
