import { isUnseen, watchInSight } from './inSight';

/** A phone lets what is out of sight fall asleep, and its connections with it. */
const ASLEEP_MS = 20_000;

/** Runs when the app is back after so long that something may have gone by unheard; answers its own end. */
export function whenAwake(run: () => void) {
  let leftAt = isUnseen() ? Date.now() : 0;
  return watchInSight((isInSight) => {
    // Also whoever has set a clock back that ran ahead.
    const wasAsleep = isInSight && leftAt > 0 && Math.abs(Date.now() - leftAt) > ASLEEP_MS;
    leftAt = isInSight ? 0 : leftAt || Date.now();
    if (wasAsleep) run();
  });
}
