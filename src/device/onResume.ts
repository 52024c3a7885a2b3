import { isAppHidden, watchAppVisibility } from './appVisibility';

/** After this time in the background, phones suspend the app and drop its connections. */
const MIN_SLEEP_MS = 20_000;

/**
 * Runs the callback when the app returns after a break long enough to have missed updates. Returns an
 * unsubscribe function.
 */
export function onResume(callback: () => void) {
  let leftAt = isAppHidden() ? Date.now() : 0;
  return watchAppVisibility((isVisible) => {
    // `Math.abs` also covers a clock that was set back in the meantime.
    const wasSuspended = isVisible && leftAt > 0 && Math.abs(Date.now() - leftAt) > MIN_SLEEP_MS;
    leftAt = isVisible ? 0 : leftAt || Date.now();
    if (wasSuspended) callback();
  });
}
