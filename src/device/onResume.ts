import { isAppHidden, watchAppVisibility } from './appVisibility';

/** A phone lets what is out of sight fall asleep, and its connections with it. */
const MIN_SLEEP_MS = 20_000;

/** Runs when the app is back after so long that something may have gone by unheard; answers its own end. */
export function onResume(run: () => void) {
  let leftAt = isAppHidden() ? Date.now() : 0;
  return watchAppVisibility((isInSight) => {
    // Also whoever has set a clock back that ran ahead.
    const wasSuspended = isInSight && leftAt > 0 && Math.abs(Date.now() - leftAt) > MIN_SLEEP_MS;
    leftAt = isInSight ? 0 : leftAt || Date.now();
    if (wasSuspended) run();
  });
}
