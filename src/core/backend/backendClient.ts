import { PostgrestClient } from '@supabase/postgrest-js';
import { BACKEND_KEY } from '../settings/settings';
import { HOUR_MS } from '../time/time';
import { showToast } from '../toast';
import { backendFetch } from './backendFetch';
import { deviceResumed } from './connectionSignals';
import { getFreshSession, isMarkedExpired, markTokenExpired, SessionRejectedError } from './freshSession';
import { NETWORK_ERROR } from './networkError';
import { BACKEND_BASE_URL } from './ownSession';
import { abortAfter } from './requestTimeout';
import type { Database } from './schema';

/** Longer than the backend's own limit, so no response can follow. */
const REQUEST_TIMEOUT_MS = 15_000;

let services: ReturnType<typeof import('./services').createServices> | undefined;

/** Returns the clients for authentication, realtime and storage. Offline, their code may fail to load. */
export async function backendServices() {
  const { createServices } = await import('./services').catch(() => {
    throw new TypeError('Failed to fetch');
  });
  services ??= createServices(getAccessToken);
  return services;
}

/**
 * Returns the clients with an up-to-date realtime token. A channel that joins earlier has only the rights of
 * a signed-out user.
 */
export async function realtimeServices() {
  const services = await backendServices();
  await getAccessToken();
  await services.realtime.setAuth();
  return services;
}

const HEARTBEAT_TIMEOUT_MS = 5000;

// The realtime client notices a dead socket only after most of a minute. Send a heartbeat now: without a
// response, the client reconnects and rejoins all channels.
deviceResumed.watch(() => {
  const realtime = services?.realtime;
  if (!realtime?.isConnected()) return;
  if (!realtime.pendingHeartbeatRef) {
    // Cancel the scheduled heartbeat, which would treat this one as unanswered.
    clearTimeout(realtime.heartbeatTimer);
    void realtime.sendHeartbeat();
  }
  const heartbeatRef = realtime.pendingHeartbeatRef;
  // A second heartbeat while the first is unanswered makes the client reconnect.
  setTimeout(
    () => void (heartbeatRef && realtime.pendingHeartbeatRef === heartbeatRef && realtime.sendHeartbeat()),
    HEARTBEAT_TIMEOUT_MS,
  );
});

/**
 * Returns the user's access token, or the public key if no user is signed in. Throws if the session can't be
 * refreshed, since the request would run without the user's rights.
 */
export async function getAccessToken(): Promise<string> {
  try {
    return (await getFreshSession())?.access_token ?? BACKEND_KEY;
  } catch (error) {
    // The auth client removes rejected sessions, unless a wrong device clock makes them look valid. Sign out
    // here in that case.
    if (error instanceof SessionRejectedError) {
      const { auth } = await backendServices();
      const { data } = await auth.getSession();
      if (isMarkedExpired(data.session?.access_token)) await auth.signOut({ scope: 'local' });
    }
    throw error;
  }
}

const SESSION_ENDED = /you were signed out|removed by a moderator/;
const NO_ACCOUNT = 'user_not_found';

/** Returns whether the token's account no longer exists; false if the backend can't be reached. */
export const isAccountErased = (token: string) =>
  backendServices()
    .then(({ auth }) => auth.getUser(token))
    .then(({ error }) => error?.code === NO_ACCOUNT)
    .catch(() => false);

/**
 * Throws if the session was ended elsewhere: the status 403 then says nothing about the request itself.
 * `getUser()` removes such a session, except for erased accounts.
 */
async function throwIfSessionEnded(response: Response) {
  if (response.status !== 403 || !SESSION_ENDED.test(await response.clone().text())) return;
  const { auth } = await backendServices();
  const { error } = await auth.getUser();
  if (error?.code === NO_ACCOUNT) await auth.signOut({ scope: 'local' });
  throw new SessionRejectedError('Sign-in ended');
}

let lastResponseAt = 0;
export const markResponse = () => {
  lastResponseAt = Date.now();
};
/** Returns whether the backend has responded after `since`, by default since the app started. */
export const hasResponded = (since = 0) => lastResponseAt > since;

let lastFailureAt = 0;
/** Returns whether a request has failed after `since`: no usable response, a server error or a rate limit. */
export const hasFailedSince = (since: number) => lastFailureAt >= since;
/**
 * Returns whether the backend has responded after `since`, and no request has failed after its last response.
 */
export const isResponding = (since: number) => lastResponseAt > since && lastResponseAt >= lastFailureAt;
/**
 * Returns whether there was no response, a server error or a rate limit. The request may have been processed
 * anyway.
 */
export const isTransientFailure = ({ status }: { status: number }) =>
  !status || status >= 500 || status === 429;

/**
 * Returns whether Postgres rolled back the transaction after a deadlock or serialization failure. Such a
 * request can be repeated safely.
 */
const isRolledBack = async (response: Response) =>
  response.status === 500 && /"code":\s*"40(001|P01)"/.test(await response.clone().text());

const isTokenExpired = async (response: Response) =>
  response.status === 401 && /JWT expired/.test(await response.clone().text());

/**
 * Number of wrong dates in a row before the clock counts as wrong. A single one may come from an early
 * response that was received before the device slept.
 */
const MIN_WRONG_DATES = 5;
let wrongDates = 0;
/**
 * Returns whether this device's clock is off by more than half an hour, compared with the backend's
 * responses.
 */
export const isClockWrong = () => wrongDates >= MIN_WRONG_DATES;

/**
 * Warns about a wrong device clock. It makes running events and their tickets look over or not yet started.
 */
function checkClock(response: Response, requestedAt: number) {
  const at = Date.parse(response.headers.get('date') ?? '');
  wrongDates = at < requestedAt - HOUR_MS / 2 || at > Date.now() + HOUR_MS / 2 ? wrongDates + 1 : 0;
  if (wrongDates === MIN_WRONG_DATES)
    showToast(
      "This device's clock is wrong, and so is what you see as on or over. Set its time to automatic.",
      'warning',
      10_000,
    );
}

const isTruncated = (text: string) =>
  !text || ['[]', '{}'].some(([start, end]) => text.startsWith(start) && !text.trimEnd().endsWith(end));

/**
 * Makes `text()` throw if the response is incomplete.
 *
 * Android: if the connection drops during a response, `text()` returns only the received part, or nothing if
 * it was compressed. This would look like "no rows".
 */
function rejectTruncated(response: Response) {
  const readText = response.text.bind(response);
  response.text = async () => {
    try {
      const text = await readText();
      const isRows = response.ok && response.headers.get('content-type')?.includes('json');
      if (isRows && isTruncated(text)) throw new TypeError(NETWORK_ERROR);
      return text;
    } catch (error) {
      lastFailureAt = Date.now();
      throw error;
    }
  };
  return response;
}

/** Client for the backend's tables and functions. Requests run with the rights of the signed-in user. */
export const backendClient = new PostgrestClient<Database>(`${BACKEND_BASE_URL}/rest/v1`, {
  // The client's own retries would multiply with those in `requests.ts`.
  retry: false,
  async fetch(input, init) {
    const headers = new Headers(init?.headers);
    headers.set('apikey', BACKEND_KEY);
    const sendWithToken = async (token: string) => {
      headers.set('authorization', `Bearer ${token}`);
      return abortAfter(
        REQUEST_TIMEOUT_MS,
        (signal) => backendFetch(input, { ...init, headers, signal }),
        init?.signal,
      );
    };
    try {
      let token = await getAccessToken();
      const requestedAt = Date.now();
      let response = await sendWithToken(token);
      if (await isTokenExpired(response)) {
        markTokenExpired(token);
        token = await getAccessToken();
        response = await sendWithToken(token);
      }
      if (await isRolledBack(response)) response = await sendWithToken(token);
      checkClock(response, requestedAt);
      if (response.status < 500) markResponse();
      if (isTransientFailure(response)) lastFailureAt = Date.now();
      await throwIfSessionEnded(response);
      return rejectTruncated(response);
    } catch (error) {
      lastFailureAt = Date.now();
      throw error;
    }
  },
});

export const isBackendEnabled = true;
