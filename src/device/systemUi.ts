/**
 * Runs an action that opens a system screen. iOS and browsers don't move the app to the background for it.
 */
export const withSystemUi = <T>(work: () => Promise<T>, _lingerMs?: number): Promise<T> => work();

/** Returns whether a system screen is the reason why the app is in the background. */
export const isSystemUiOpen = () => false;
