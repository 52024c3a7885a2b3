/** What the tab bar takes of a narrow window; `edge` is what the system keeps for itself below. */
export const tabBarHeight = (edge: number) => 62 + (edge || 6);
