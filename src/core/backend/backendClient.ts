import { PostgrestClient } from '@supabase/postgrest-js';
import { BACKEND_KEY } from '../settings/settings';
import { backendFetch } from './backendFetch';
import { BACKEND, keptSession } from './ownSession';
import type { Database } from './schema';

/** A sign-in that ends sooner is renewed before it is used. */
const RENEW_MS = 90_000;

/** The backend's sign-in, live changes and files. Without a connection their code may be out of reach too. */
export async function backendServices() {
  const code = await import('./services').catch(() => {
    throw new TypeError('Failed to fetch');
  });
  return code.services;
}

/** The same for whoever opens a channel: one joined before the sign-in was read would listen as a guest. */
export async function liveServices() {
  const services = await backendServices();
  await services.realtime.setAuth();
  return services;
}

async function callerToken() {
  const session = await keptSession();
  if (!session) return null;
  if ((session.expires_at ?? 0) * 1000 > Date.now() + RENEW_MS) return session.access_token;
  const { auth } = await backendServices();
  return (await auth.getSession()).data.session?.access_token;
}

/** The backend's rows and functions, asked as whoever is signed in. */
export const backendClient = new PostgrestClient<Database>(`${BACKEND}/rest/v1`, {
  // Its own retries of reads would multiply with ours.
  retry: false,
  async fetch(input, init) {
    const headers = new Headers(init?.headers);
    headers.set('apikey', BACKEND_KEY);
    headers.set('authorization', `Bearer ${(await callerToken()) ?? BACKEND_KEY}`);
    return backendFetch(input, { ...init, headers });
  },
});

export const isBackendEnabled = true;
