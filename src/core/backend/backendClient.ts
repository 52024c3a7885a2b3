import { PostgrestClient } from '@supabase/postgrest-js';
import { BACKEND_KEY } from '../settings/settings';
import { HOUR_MS } from '../time/time';
import { showToast } from '../toast';
import { backendFetch } from './backendFetch';
import { resumed } from './connectionSignals';
import { getFreshSession, isMarkedExpired, markTokenExpired, SessionRejectedError } from './freshSession';
import { NETWORK_ERROR } from './networkError';
import { BACKEND_BASE_URL } from './ownSession';
import { abortAfter } from './requestTimeout';
import type { Database } from './schema';

/** The backend gives up sooner than this: what hasn't begun to answer by then never will. */
const REQUEST_TIMEOUT_MS = 15_000;

let services: ReturnType<typeof import('./services').createServices> | undefined;

/** The backend's sign-in, live changes and files. Without a connection their code may be out of reach too. */
export async function backendServices() {
  const { createServices } = await import('./services').catch(() => {
    throw new TypeError('Failed to fetch');
  });
  services ??= createServices(getAccessToken);
  return services;
}

/** The same for whoever opens a channel: one joined before the sign-in was read and renewed would listen as a guest. */
export async function realtimeServices() {
  const services = await backendServices();
  await getAccessToken();
  await services.realtime.setAuth();
  return services;
}

/** So long a live line has to say that it still holds. */
const HEARTBEAT_TIMEOUT_MS = 5000;

// The live line's client would find out after most of a minute: it answers now, or every channel is joined anew on another.
resumed.watch(() => {
  const realtime = services?.realtime;
  if (!realtime?.isConnected()) return;
  if (!realtime.pendingHeartbeatRef) {
    // A beat that is due by itself would take this one for unanswered.
    clearTimeout(realtime.heartbeatTimer);
    void realtime.sendHeartbeat();
  }
  const heartbeatRef = realtime.pendingHeartbeatRef;
  // Asked once more before it has answered, the client gives it up.
  setTimeout(
    () => void (heartbeatRef && realtime.pendingHeartbeatRef === heartbeatRef && realtime.sendHeartbeat()),
    HEARTBEAT_TIMEOUT_MS,
  );
});

/** What a request shows of whoever is signed in; raises rather than speak for a member as a guest. */
export async function getAccessToken(): Promise<string> {
  try {
    return (await getFreshSession())?.access_token ?? BACKEND_KEY;
  } catch (error) {
    // The client removes a sign-in that the backend refuses, and tells other tabs; but not one that holds by a wrong clock.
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

/** Whether the account of a sign-in is there no more; false also when nobody could say. */
export const isAccountErased = (token: string) =>
  backendServices()
    .then(({ auth }) => auth.getUser(token))
    .then(({ error }) => error?.code === NO_ACCOUNT)
    .catch(() => false);

/**
 * Asked, the backend's client removes a sign-in that was ended elsewhere, though not that of an erased account. Its "no" says
 * nothing about what was sent.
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
/** Whether anything has come from the backend since then, or since the app was opened. */
export const hasResponded = (since = 0) => lastResponseAt > since;

let lastFailureAt = 0;
/** Whether a request got no answer since then, or one from a backend in trouble. */
export const hasFailedSince = (since: number) => lastFailureAt >= since;
/** Whether the backend has answered since then, and the last request too. */
export const isResponding = (since: number) => lastResponseAt > since && lastResponseAt >= lastFailureAt;
/** No answer, or one from a backend in trouble: it says nothing about what was sent, now or before. */
export const isTransientFailure = ({ status }: { status: number }) =>
  !status || status >= 500 || status === 429;

/** Two changes got into each other's way, and the database has undone the whole of this one: it may be sent again. */
const isRolledBack = async (response: Response) =>
  response.status === 500 && /"code":\s*"40(001|P01)"/.test(await response.clone().text());

const isTokenExpired = async (response: Response) =>
  response.status === 401 && /JWT expired/.test(await response.clone().text());

/** An answer may be older than its question, where the page had asked ahead and slept: one alone says nothing. */
const MIN_WRONG_DATES = 5;
let wrongDates = 0;
/** Whether this device's clock is wrong by more than half an hour, as far as the backend's answers tell. */
export const isClockWrong = () => wrongDates >= MIN_WRONG_DATES;

/** A party that is on seems over, or still to come, and its ticket with it: whoever holds it hears why. */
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
 * The line may break after an answer has begun. An Android phone hands over what had come by then as if it were all, of a packed
 * one nothing: it would read as "there is none".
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

/** The backend's rows and functions, asked as whoever is signed in. */
export const backendClient = new PostgrestClient<Database>(`${BACKEND_BASE_URL}/rest/v1`, {
  // Its own retries of reads would multiply with ours.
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
