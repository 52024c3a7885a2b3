/** Returns the height of the tab bar, including the bottom safe area inset. */
export const tabBarHeight = (bottomInset: number) => 62 + (bottomInset || 6);
