/** Browsers have no app icon shortcuts. */
export const watchHomeShortcuts = (_onChosen: (type: string) => void) => () => {};
