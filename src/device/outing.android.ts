/** The share sheet answers before it covers the app. */
const LATE_MS = 1000;

let running = 0;
let endedAt = Number.NEGATIVE_INFINITY;

/**
 * Runs what opens another screen of the phone: a picker, the camera, the share sheet, a question of the
 * system. While one is open, Android counts the app as in the background.
 */
export async function outing<T>(work: () => Promise<T>): Promise<T> {
  running++;
  try {
    return await work();
  } finally {
    running--;
    endedAt = Date.now();
  }
}

/** Whether such a screen is why the app went to the background. */
export const isOuting = () => running > 0 || Date.now() - endedAt < LATE_MS;
