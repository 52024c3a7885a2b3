/** Empty, because phones have no arrow keys. */
export const arrowKeyNavigation = {};

export const rovingTabIndex = (_isTabStop: boolean): 0 | -1 | undefined => undefined;
