/** Browsers begin with the list; the map comes beside it, or after it. */
export const SHOWS_MAP_FIRST = false;
