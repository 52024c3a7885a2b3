import { backend, isJob, json, serve, setting } from '../_shared/platform.ts';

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

const PUSH_SERVICE = 'https://exp.host/--/api/v2/push/send';
const BATCH = 100;
const PATIENCE_MS = 30_000;

const messageOf = ({ push_token, title, body, data, category, place, is_quiet }: Push) => ({
  to: push_token,
  title,
  body,
  data,
  ...(is_quiet
    ? { channelId: 'quiet', interruptionLevel: 'passive' }
    : { channelId: 'default', sound: 'default' }),
  ...(category && { categoryId: category }),
  ...(place && { tag: place, collapseId: place }),
});

/** Answers how many the push service took; raises when it took none of them for now. */
async function deliver(pushes: Push[]): Promise<number> {
  const answer = await fetch(setting('PUSH_SERVICE_URL') || PUSH_SERVICE, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(pushes.map(messageOf)),
    signal: AbortSignal.timeout(PATIENCE_MS),
  });
  // One phone's address that can't be right spoils all that go out with it: they go without it.
  if (answer.status === 400) {
    if (pushes.length === 1) return 0;
    const half = Math.ceil(pushes.length / 2);
    return (await deliver(pushes.slice(0, half))) + (await deliver(pushes.slice(half)));
  }
  if (!answer.ok) throw new Error(`The push service answered ${answer.status}`);
  const { data: tickets } = (await answer.json()) as {
    data: { status: string; details?: { error?: string } }[];
  };
  for (const [index, { details }] of tickets.entries()) {
    if (details?.error !== 'DeviceNotRegistered') continue;
    const token = encodeURIComponent(pushes[index].push_token);
    await backend('PATCH', `/rest/v1/profiles?push_token=eq.${token}`, { push_token: null });
  }
  return tickets.filter(({ status }) => status === 'ok').length;
}

/** The next call takes them again. */
const handBack = (pushes: Push[]) =>
  backend('PATCH', `/rest/v1/notifications?id=in.(${pushes.map(({ id }) => id)})`, { pushed_at: null });

serve(async (request) => {
  if (!isJob(request)) return json({ error: 'Not for users' }, 403);
  const pushes: Push[] = (await backend('POST', '/rest/v1/rpc/claim_pushes', {})) ?? [];
  let sent = 0;
  let failure: unknown;
  for (let from = 0; from < pushes.length; from += BATCH) {
    const batch = pushes.slice(from, from + BATCH);
    try {
      if (!failure) sent += await deliver(batch);
    } catch (error) {
      failure = error;
    }
    if (failure) await handBack(batch);
  }
  if (failure) throw failure;
  return json({ sent });
});
