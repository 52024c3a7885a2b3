/** Phones have no arrow keys. */
export const arrowKeyNavigation = {};

export const rovingTabIndex = (_isStop: boolean): 0 | -1 | undefined => undefined;
