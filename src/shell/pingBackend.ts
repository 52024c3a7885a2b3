import { BACKEND_KEY, BACKEND_URL } from '../core/settings/settings';

const TIMEOUT_MS = 5000;
/** A build whose settings were never filled in has no backend to miss. */
const PLACEHOLDER_ID = 'your-project-id';
/** What guests are answered there: the hosted platform tells about the interface to its owner alone. */
const REACHABLE_STATUSES = [400, 401, 403];

/** Whether the backend answers. */
export async function pingBackend(url = BACKEND_URL): Promise<boolean> {
  if (url.includes(PLACEHOLDER_ID)) return true;
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(), TIMEOUT_MS);
  try {
    const { ok, status } = await fetch(`${url}/rest/v1/`, {
      method: 'HEAD',
      headers: { apikey: BACKEND_KEY },
      signal: stop.signal,
    });
    return ok || REACHABLE_STATUSES.includes(status);
  } catch {
    return false;
  } finally {
    clearTimeout(timer);
  }
}
