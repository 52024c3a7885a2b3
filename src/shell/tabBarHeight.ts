/** Returns the height of the tab bar. `edge` is the bottom safe area inset. */
export const tabBarHeight = (edge: number) => 62 + (edge || 6);
