/** Phones show the map at once, where they can draw one. */
export const SHOWS_MAP_FIRST = true;
