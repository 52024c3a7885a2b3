/** A browser's icon has no menu of ours. */
export const watchHomeShortcuts = (_onChosen: (type: string) => void) => () => {};
