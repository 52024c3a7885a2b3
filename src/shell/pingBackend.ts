import { BACKEND_KEY, BACKEND_URL } from '../core/settings/settings';

const TIMEOUT_MS = 5000;
/**
 * Part of the placeholder URL in an unconfigured build. There is no backend then, so the ping counts as
 * successful.
 */
const PLACEHOLDER_ID = 'your-project-id';
/**
 * Statuses that also prove that the backend is reachable. Supabase returns the API description only to the
 * project's owner.
 */
const REACHABLE_STATUSES = [400, 401, 403];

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
