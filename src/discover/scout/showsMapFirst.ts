/** Phones start with the map, if they can render one. */
export const SHOWS_MAP_FIRST = true;
