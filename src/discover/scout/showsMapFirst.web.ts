/** Browsers start with the list, because the map loads later. */
export const SHOWS_MAP_FIRST = false;
