import { PostgrestClient } from '@supabase/postgrest-js';
import { BACKEND_KEY } from '../settings/settings';
import { tell } from '../tell';
import { HOUR } from '../time/time';
import { awake } from './backAgain';
import { backendFetch } from './backendFetch';
import { freshSession, isRunOut, noteRunOut, SignInRefused } from './freshSession';
import { NO_LINE } from './noLine';
import { BACKEND } from './ownSession';
import { within } from './patience';
import type { Database } from './schema';

/** The backend gives up sooner than this: what hasn't begun to answer by then never will. */
const PATIENCE_MS = 15_000;

let services: ReturnType<typeof import('./services').openServices> | undefined;

/** The backend's sign-in, live changes and files. Without a connection their code may be out of reach too. */
export async function backendServices() {
  const { openServices } = await import('./services').catch(() => {
    throw new TypeError('Failed to fetch');
  });
  services ??= openServices(callerToken);
  return services;
}

/** The same for whoever opens a channel: one joined before the sign-in was read and renewed would listen as a guest. */
export async function liveServices() {
  const services = await backendServices();
  await callerToken();
  await services.realtime.setAuth();
  return services;
}

/** So long a live line has to say that it still holds. */
const HOLDS_MS = 5000;

// The live line's client would find out after most of a minute: it answers now, or every channel is joined anew on another.
awake.watch(() => {
  const line = services?.realtime;
  if (!line?.isConnected()) return;
  if (!line.pendingHeartbeatRef) {
    // A beat that is due by itself would take this one for unanswered.
    clearTimeout(line.heartbeatTimer);
    void line.sendHeartbeat();
  }
  const asked = line.pendingHeartbeatRef;
  // Asked once more before it has answered, the client gives it up.
  setTimeout(() => void (asked && line.pendingHeartbeatRef === asked && line.sendHeartbeat()), HOLDS_MS);
});

/** What a request shows of whoever is signed in; raises rather than speak for a member as a guest. */
export async function callerToken(): Promise<string> {
  try {
    return (await freshSession())?.access_token ?? BACKEND_KEY;
  } catch (error) {
    // The client removes a sign-in that the backend refuses, and tells other tabs; but not one that holds by a wrong clock.
    if (error instanceof SignInRefused) {
      const { auth } = await backendServices();
      const { data } = await auth.getSession();
      if (isRunOut(data.session?.access_token)) await auth.signOut({ scope: 'local' });
    }
    throw error;
  }
}

const ENDED = /you were signed out|removed by a moderator/;
const NO_ACCOUNT = 'user_not_found';

/** Whether the account of a sign-in is there no more; false also when nobody could say. */
export const isErased = (token: string) =>
  backendServices()
    .then(({ auth }) => auth.getUser(token))
    .then(({ error }) => error?.code === NO_ACCOUNT)
    .catch(() => false);

/**
 * Asked, the backend's client removes a sign-in that was ended elsewhere, though not that of an erased account. Its "no" says
 * nothing about what was sent.
 */
async function refuseEnded(answer: Response) {
  if (answer.status !== 403 || !ENDED.test(await answer.clone().text())) return;
  const { auth } = await backendServices();
  const { error } = await auth.getUser();
  if (error?.code === NO_ACCOUNT) await auth.signOut({ scope: 'local' });
  throw new SignInRefused('Sign-in ended');
}

let answeredAt = 0;
export const noteAnswer = () => {
  answeredAt = Date.now();
};
/** Whether anything has come from the backend since then, or since the app was opened. */
export const hasAnswered = (since = 0) => answeredAt > since;

let brokenAt = 0;
/** Whether a request got no answer since then, or one from a backend in trouble. */
export const hasBroken = (since: number) => brokenAt >= since;
/** Whether the backend has answered since then, and the last request too. */
export const isAnswering = (since: number) => answeredAt > since && answeredAt >= brokenAt;
/** No answer, or one from a backend in trouble: it says nothing about what was sent, now or before. */
export const isTrouble = ({ status }: { status: number }) => !status || status >= 500 || status === 429;

/** Two changes got into each other's way, and the database has undone the whole of this one: it may be sent again. */
const isUndone = async (answer: Response) =>
  answer.status === 500 && /"code":\s*"40(001|P01)"/.test(await answer.clone().text());

const hasRunOut = async (answer: Response) =>
  answer.status === 401 && /JWT expired/.test(await answer.clone().text());

/** An answer may be older than its question, where the page had asked ahead and slept: one alone says nothing. */
const SURE = 5;
let timesOff = 0;
/** Whether this device's clock is wrong by more than half an hour, as far as the backend's answers tell. */
export const isClockWrong = () => timesOff >= SURE;

/** A party that is on seems over, or still to come, and its ticket with it: whoever holds it hears why. */
function checkClock(answer: Response, askedAt: number) {
  const at = Date.parse(answer.headers.get('date') ?? '');
  timesOff = at < askedAt - HOUR / 2 || at > Date.now() + HOUR / 2 ? timesOff + 1 : 0;
  if (timesOff === SURE)
    tell(
      "This device's clock is wrong, and so is what you see as on or over. Set its time to automatic.",
      'warning',
      10_000,
    );
}

const isCut = (text: string) =>
  !text || ['[]', '{}'].some(([start, end]) => text.startsWith(start) && !text.trimEnd().endsWith(end));

/**
 * The line may break after an answer has begun. An Android phone hands over what had come by then as if it were all, of a packed
 * one nothing: it would read as "there is none".
 */
function readWhole(answer: Response) {
  const read = answer.text.bind(answer);
  answer.text = async () => {
    try {
      const text = await read();
      const isRows = answer.ok && answer.headers.get('content-type')?.includes('json');
      if (isRows && isCut(text)) throw new TypeError(NO_LINE);
      return text;
    } catch (error) {
      brokenAt = Date.now();
      throw error;
    }
  };
  return answer;
}

/** The backend's rows and functions, asked as whoever is signed in. */
export const backendClient = new PostgrestClient<Database>(`${BACKEND}/rest/v1`, {
  // Its own retries of reads would multiply with ours.
  retry: false,
  async fetch(input, init) {
    const headers = new Headers(init?.headers);
    headers.set('apikey', BACKEND_KEY);
    const ask = async (token: string) => {
      headers.set('authorization', `Bearer ${token}`);
      return within(PATIENCE_MS, (signal) => backendFetch(input, { ...init, headers, signal }), init?.signal);
    };
    try {
      let token = await callerToken();
      const askedAt = Date.now();
      let answer = await ask(token);
      if (await hasRunOut(answer)) {
        noteRunOut(token);
        token = await callerToken();
        answer = await ask(token);
      }
      if (await isUndone(answer)) answer = await ask(token);
      checkClock(answer, askedAt);
      if (answer.status < 500) noteAnswer();
      if (isTrouble(answer)) brokenAt = Date.now();
      await refuseEnded(answer);
      return readWhole(answer);
    } catch (error) {
      brokenAt = Date.now();
      throw error;
    }
  },
});

export const isBackendEnabled = true;
