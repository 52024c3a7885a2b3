/** Does nothing: browsers have no app icon shortcuts. */
export const watchHomeShortcuts = (_listener: (id: string) => void) => () => {};
