import { hasResponded } from '../core/backend/backendClient';
import { showToast } from '../core/toast';

/** The sheet covers the offline banner, so the user needs a message after this time. */
const SLOW_NOTICE_DELAY_S = 20;

/** Shows one toast if the backend stays silent while a host waits for this promise. */
export function withSlowNotice<T>(request: Promise<T>): Promise<T> {
  let startedAt = Date.now();
  // Count ticks instead of comparing times: timers pause while the phone sleeps.
  let silentSeconds = 0;
  const timer = setInterval(() => {
    silentSeconds = hasResponded(startedAt) ? 0 : silentSeconds + 1;
    // Subtract 1 ms, so that a response in this millisecond counts for the next tick.
    startedAt = Date.now() - 1;
    if (silentSeconds < SLOW_NOTICE_DELAY_S) return;
    clearInterval(timer);
    showToast('No connection just now. Still trying…', 'warning');
  }, 1000);
  return request.finally(() => clearInterval(timer));
}
