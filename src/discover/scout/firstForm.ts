/** Phones show the map at once, where they can draw one. */
export const BEGINS_WITH_MAP = true;
