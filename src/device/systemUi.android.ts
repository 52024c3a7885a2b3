let openCount = 0;
let openUntil = 0;

/**
 * Runs what opens another screen of the phone: a picker, the camera, the share sheet, a question of the
 * system. While one is open, Android counts the app as in the background. Some answer before their screen
 * covers the app: they linger.
 */
export async function withSystemUi<T>(work: () => Promise<T>, lingerMs = 0): Promise<T> {
  openCount++;
  try {
    return await work();
  } finally {
    openCount--;
    openUntil = Math.max(openUntil, Date.now() + lingerMs);
  }
}

/** Whether such a screen is why the app went to the background. */
export const isSystemUiOpen = () => openCount > 0 || Date.now() < openUntil;
