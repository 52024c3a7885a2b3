import { envVar, isSchedulerRequest, jsonResponse, requestAsService, serve } from '../_shared/platform.ts';

interface Push {
  id: string;
  push_token: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
  category: string | null;
  /** Notifications with the same value replace each other on the device. */
  place?: string;
  /** Delivered without a sound. */
  is_quiet?: boolean;
}

const DEFAULT_PUSH_URL = 'https://exp.host/--/api/v2/push/send';
const BATCH_SIZE = 100;
const REQUEST_TIMEOUT_MS = 30_000;
/** Supabase stops a function after a few minutes, which would lose the unsent notifications. */
const MAX_RUN_MS = 60_000;

/**
 * Time to live, in seconds, of notifications about something happening now. The push service drops them if
 * the phone is off for longer.
 */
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
    : // Android: without high priority, an idle phone receives the notification hours later.
      { channelId: 'default', sound: 'default', priority: 'high' }),
  ttl: TTL_S[String(data.type)],
  ...(category && { categoryId: category }),
  // Android: shows a notification that was delivered twice only once.
  tag: place ?? id,
  ...(place && { collapseId: place }),
  // Android: the only field of a delivered notification that the app can read. With it, the app removes the
  // notifications of a conversation that was read.
  ...(data.type === 'message' && { tag: `message-${data.sender_id}-${id}` }),
});

interface Ticket {
  status: string;
  details?: { error?: string };
}

interface BatchRefusal {
  errors?: { code?: string; details?: Record<string, string[]> }[];
}

/**
 * Returns a ticket for each notification, or the reason why the batch was refused. Throws if the service is
 * unavailable.
 */
async function post(pushes: Push[], until: number): Promise<Ticket[] | BatchRefusal> {
  const response = await fetch(envVar('PUSH_SERVICE_URL') || DEFAULT_PUSH_URL, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(pushes.map(messageOf)),
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
  });
  if (response.status === 400)
    return ((await response.json().catch(() => null)) as BatchRefusal | null) ?? {};
  // The push service accepts 600 notifications per second; retry after one second.
  if (response.status === 429 && Date.now() < until) {
    await new Promise((go) => setTimeout(go, 1000));
    return post(pushes, until);
  }
  if (!response.ok) throw new Error(`The push service answered ${response.status}`);
  return ((await response.json()) as { data: Ticket[] }).data;
}

/**
 * Marks notifications as accepted by the push service. Unconfirmed ones are sent again, because their sender
 * may have been stopped.
 */
const confirmDelivery = (pushes: Push[]) =>
  requestAsService('POST', '/rest/v1/rpc/confirm_pushes', { p_ids: pushes.map(({ id }) => id) });

const logError = ({ message }: Error) => console.error('[push]', message);

/** Returns notifications to the queue for the next call. */
const returnToQueue = (pushes: Push[]) =>
  requestAsService('PATCH', `/rest/v1/notifications?id=in.(${pushes.map(({ id }) => id)})`, {
    pushed_at: null,
  });

/** Deletes a push token that can't receive notifications. */
const deleteToken = (token: string) =>
  requestAsService('PATCH', `/rest/v1/profiles?push_token=eq.${encodeURIComponent(token)}`, {
    push_token: null,
  }).catch(logError);

/**
 * Splits a refused batch. If it mixes tokens of several apps, the service lists them by app: send each app's
 * tokens separately. Otherwise halve the batch.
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

/** Outcome of one function call. */
interface SendResult {
  sentCount: number;
  refusals: Set<string>;
}

/**
 * Sends a batch, or returns it to the queue if the push service is unavailable. One invalid token makes the
 * service refuse the whole batch: split it until that token is alone, then delete the token.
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
      // The next call sends the remaining batches. Return each one separately, so that a failure doesn't
      // affect the others.
      for (let next = from + BATCH_SIZE; next < pushes.length; next += BATCH_SIZE)
        await returnToQueue(pushes.slice(next, next + BATCH_SIZE)).catch(logError);
      throw error;
    }
  }
  // Log refusals: without valid credentials for iOS or Android, no phone on that platform gets notifications.
  if (result.refusals.size)
    console.error(`The push service refused notices: ${[...result.refusals].join(', ')}`);
  return jsonResponse({ sent: result.sentCount });
});
