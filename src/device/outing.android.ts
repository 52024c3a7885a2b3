let running = 0;
let lingersUntil = 0;

/**
 * Runs what opens another screen of the phone: a picker, the camera, the share sheet, a question of the
 * system. While one is open, Android counts the app as in the background. Some answer before their screen
 * covers the app: they linger.
 */
export async function outing<T>(work: () => Promise<T>, lingerMs = 0): Promise<T> {
  running++;
  try {
    return await work();
  } finally {
    running--;
    lingersUntil = Math.max(lingersUntil, Date.now() + lingerMs);
  }
}

/** Whether such a screen is why the app went to the background. */
export const isOuting = () => running > 0 || Date.now() < lingersUntil;
