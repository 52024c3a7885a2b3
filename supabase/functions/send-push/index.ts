import { envVar, isSchedulerRequest, jsonResponse, requestAsService, serve } from '../_shared/platform.ts';

interface Push {
  id: string;
  push_token: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
  category: string | null;
  /** Notices of one place follow each other there. */
  place?: string;
  /** Comes without a sound. */
  is_quiet?: boolean;
}

const DEFAULT_PUSH_URL = 'https://exp.host/--/api/v2/push/send';
const BATCH_SIZE = 100;
const REQUEST_TIMEOUT_MS = 30_000;
/** The platform ends what runs for minutes, and with it all that has not gone out yet. */
const MAX_RUN_MS = 60_000;

/** Says what is on now, or today: a phone that is off for so many seconds hears nothing of it later. */
const TTL_S: Record<string, number> = {
  now_playing: 1800,
  session_starting: 1800,
  sport_goal: 1800,
  event_day: 7200,
};

const messageOf = ({ id, push_token, title, body, data, category, place, is_quiet }: Push) => ({
  to: push_token,
  title,
  body,
  data,
  ...(is_quiet
    ? { channelId: 'quiet', interruptionLevel: 'passive' }
    : // Without it, an Android phone that lies still hears hours later.
      { channelId: 'default', sound: 'default', priority: 'high' }),
  ttl: TTL_S[String(data.type)],
  ...(category && { categoryId: category }),
  // An Android phone that gets a notice twice shows it once.
  tag: place ?? id,
  ...(place && { collapseId: place }),
  // All that an app on Android can read of a notice that came behind it: it takes away those of a conversation that was read.
  ...(data.type === 'message' && { tag: `message-${data.sender_id}-${id}` }),
});

interface Ticket {
  status: string;
  details?: { error?: string };
}

interface BatchRefusal {
  errors?: { code?: string; details?: Record<string, string[]> }[];
}

/** Returns what became of each, or why the service refuses them all; raises when it takes none for now. */
async function post(pushes: Push[], until: number): Promise<Ticket[] | BatchRefusal> {
  const response = await fetch(envVar('PUSH_SERVICE_URL') || DEFAULT_PUSH_URL, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(pushes.map(messageOf)),
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
  });
  if (response.status === 400)
    return ((await response.json().catch(() => null)) as BatchRefusal | null) ?? {};
  // It takes 600 a second: the others go in the next one.
  if (response.status === 429 && Date.now() < until) {
    await new Promise((go) => setTimeout(go, 1000));
    return post(pushes, until);
  }
  if (!response.ok) throw new Error(`The push service answered ${response.status}`);
  return ((await response.json()) as { data: Ticket[] }).data;
}

/** The push service has answered. What nobody confirms is taken again: its sender was ended half-way. */
const confirmDelivery = (pushes: Push[]) =>
  requestAsService('POST', '/rest/v1/rpc/confirm_pushes', { p_ids: pushes.map(({ id }) => id) });

const logError = ({ message }: Error) => console.error('[push]', message);

/** The next call takes them again. */
const returnToQueue = (pushes: Push[]) =>
  requestAsService('PATCH', `/rest/v1/notifications?id=in.(${pushes.map(({ id }) => id)})`, {
    pushed_at: null,
  });

/** Removes a phone's token that can't receive notifications. */
const deleteToken = (token: string) =>
  requestAsService('PATCH', `/rest/v1/profiles?push_token=eq.${encodeURIComponent(token)}`, {
    push_token: null,
  }).catch(logError);

/**
 * Splits a refused batch. Tokens of other apps can't be sent together with this app's, and are valid alone: the service says which belong
 * to which app. Otherwise the batch is halved.
 */
function splitRefusedBatch(batch: Push[], { errors }: BatchRefusal): Push[][] {
  const mixed = errors?.find(({ code }) => code === 'PUSH_TOO_MANY_EXPERIENCE_IDS');
  const apps = Object.values(mixed?.details ?? {});
  const appOf = ({ push_token }: Push) => apps.findIndex((tokens) => tokens.includes(push_token));
  const parts = [-1, ...apps.keys()].map((app) => batch.filter((push) => appOf(push) === app));
  const middle = Math.ceil(batch.length / 2);
  const groups = parts.filter((part) => part.length);
  return groups.length > 1 ? groups : [batch.slice(0, middle), batch.slice(middle)];
}

/** What became of the notifications of one call. */
interface SendResult {
  sentCount: number;
  refusals: Set<string>;
}

/**
 * Sends a batch and returns it to the queue if the push service can't be reached. The service refuses a whole request because of one
 * invalid token: its parts are then sent at the same time, until the token is alone and is removed.
 */
async function send(batch: Push[], until: number, result: SendResult): Promise<void> {
  let response: Ticket[] | BatchRefusal;
  try {
    if (Date.now() > until) throw new Error('The push service takes too long');
    response = await post(batch, until);
  } catch (error) {
    await returnToQueue(batch).catch(logError);
    throw error;
  }
  const tickets = Array.isArray(response) ? response : null;
  if (!Array.isArray(response) && batch.length > 1) {
    const outcomes = await Promise.allSettled(
      splitRefusedBatch(batch, response).map((pushes) => send(pushes, until, result)),
    );
    const failed = outcomes.find((outcome) => outcome.status === 'rejected');
    if (failed) throw failed.reason;
    return;
  }
  await confirmDelivery(batch).catch(logError);
  if (!tickets) await deleteToken(batch[0].push_token);
  for (const [index, { status, details }] of (tickets ?? []).entries()) {
    if (status === 'ok') result.sentCount++;
    else if (details?.error === 'DeviceNotRegistered') await deleteToken(batch[index].push_token);
    else result.refusals.add(details?.error ?? 'for no reason');
  }
}

serve(async (request) => {
  if (!isSchedulerRequest(request)) return jsonResponse({ error: 'Not for users' }, 403);
  const pushes: Push[] = (await requestAsService('POST', '/rest/v1/rpc/claim_pushes', {})) ?? [];
  const until = Date.now() + MAX_RUN_MS;
  const result: SendResult = { sentCount: 0, refusals: new Set() };
  for (let from = 0; from < pushes.length; from += BATCH_SIZE) {
    try {
      await send(pushes.slice(from, from + BATCH_SIZE), until, result);
    } catch (error) {
      // The next call sends the others. One batch that can't be returned to the queue doesn't affect the next.
      for (let next = from + BATCH_SIZE; next < pushes.length; next += BATCH_SIZE)
        await returnToQueue(pushes.slice(next, next + BATCH_SIZE)).catch(logError);
      throw error;
    }
  }
  // Without a key for one of the two systems none of its phones rings, and nobody would know.
  if (result.refusals.size)
    console.error(`The push service refused notices: ${[...result.refusals].join(', ')}`);
  return jsonResponse({ sent: result.sentCount });
});
