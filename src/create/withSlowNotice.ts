import { hasResponded } from '../core/backend/backendClient';
import { showToast } from '../core/toast';

/** The strip about the connection lies under the sheet: nobody waits longer beside a button without a word. */
const SLOW_NOTICE_DELAY_S = 20;

/** Says so once when nothing comes from the backend while a host waits for this. */
export function withSlowNotice<T>(work: Promise<T>): Promise<T> {
  let since = Date.now();
  // Counted, for a phone that sleeps hears nothing either.
  let silent = 0;
  const timer = setInterval(() => {
    silent = hasResponded(since) ? 0 : silent + 1;
    // An answer of the same moment counts the next time.
    since = Date.now() - 1;
    if (silent < SLOW_NOTICE_DELAY_S) return;
    clearInterval(timer);
    showToast('No connection just now. Still trying…', 'warning');
  }, 1000);
  return work.finally(() => clearInterval(timer));
}
