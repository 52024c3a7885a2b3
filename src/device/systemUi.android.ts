let openCount = 0;
let openUntil = 0;

/**
 * Runs an action that opens a system screen: a picker, the camera, the share sheet or a permission prompt.
 * Android reports the app as in the background while such a screen is open.
 *
 * `lingerMs` covers calls that resolve before their screen appears.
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

/** Returns whether a system screen is the reason why the app is in the background. */
export const isSystemUiOpen = () => openCount > 0 || Date.now() < openUntil;
