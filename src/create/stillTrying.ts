import { hasAnswered } from '../core/backend/backendClient';
import { tell } from '../core/tell';

/** The strip about the connection lies under the sheet: nobody waits longer beside a button without a word. */
const SILENT_SECONDS = 20;

/** Says so once when nothing comes from the backend while a host waits for this. */
export function stillTrying<T>(work: Promise<T>): Promise<T> {
  let since = Date.now();
  // Counted, for a phone that sleeps hears nothing either.
  let silent = 0;
  const timer = setInterval(() => {
    silent = hasAnswered(since) ? 0 : silent + 1;
    // An answer of the same moment counts the next time.
    since = Date.now() - 1;
    if (silent < SILENT_SECONDS) return;
    clearInterval(timer);
    tell('No connection just now. Still trying…', 'warning');
  }, 1000);
  return work.finally(() => clearInterval(timer));
}
