import { BACKEND_BASE_URL, getStoredSession } from './ownSession';

/**
 * Returns the headers that identify the user to the edge function `lookup`, which limits requests per user.
 * Phones on one mobile network may share an IP address. Other services don't receive the token.
 */
export async function lookupHeaders(url: string): Promise<Record<string, string>> {
  const session = url.startsWith(`${BACKEND_BASE_URL}/`) ? await getStoredSession() : null;
  return session ? { authorization: `Bearer ${session.access_token}` } : {};
}
