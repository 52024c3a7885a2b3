export const PAGE_SIZE = 30;
const OWN_PAGE_SIZE = 200;
/** The first page of "upcoming" is small, because the app's first card waits for it. */
export const FIRST_PAGE_SIZE = 24;
const NEXT_PAGE_SIZE = 60;
/** Rows that a page repeats of the one before: events deleted meanwhile would otherwise shift others past the reader. */
const PAGE_OVERLAP = 4;

/** These two lists are in the order of their days, and not ranked. */
export const isSortedByDay = (mode: string | undefined) => mode === 'upcoming' || mode === 'mine';

/** The first and last row of a page. */
export function pageRange(mode: string | undefined, page = 0): [from: number, to: number] {
  if (mode !== 'upcoming') {
    const size = mode === 'mine' ? OWN_PAGE_SIZE : PAGE_SIZE;
    return [page * size, (page + 1) * size - 1];
  }
  const end = FIRST_PAGE_SIZE + page * NEXT_PAGE_SIZE;
  return [page ? end - NEXT_PAGE_SIZE - PAGE_OVERLAP : 0, end - 1];
}

/** A page with fewer rows is the last one. */
export function pageSize(mode: string | undefined, page?: number) {
  const [from, to] = pageRange(mode, page);
  return to - from + 1;
}
