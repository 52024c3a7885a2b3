/** Browsers begin with the list; the map comes beside it, or after it. */
export const BEGINS_WITH_MAP = false;
