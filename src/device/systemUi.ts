/**
 * Runs what opens another screen of the phone: a picker, the camera, the share sheet, a question of the
 * system. On iPhones and in browsers they never send the app to the background.
 */
export const withSystemUi = <T>(work: () => Promise<T>, _lingerMs?: number): Promise<T> => work();

/** Whether such a screen is why the app went to the background. */
export const isSystemUiOpen = () => false;
