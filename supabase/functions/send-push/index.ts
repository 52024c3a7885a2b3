import { backend, isJob, json, serve, setting } from '../_shared/platform.ts';

interface Push {
  id: string;
  push_token: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
  category: string | null;
  /** Notices of one place follow each other there, */
  place?: string;
  /** without a sound where only the words are new. */
  is_quiet?: boolean;
}

const PUSH_SERVICE = 'https://exp.host/--/api/v2/push/send';
const BATCH = 100;

serve(async (request) => {
  if (!isJob(request)) return json({ error: 'Not for users' }, 403);
  const pushes: Push[] = (await backend('POST', '/rest/v1/rpc/claim_pushes', {})) ?? [];
  let sent = 0;
  for (let from = 0; from < pushes.length; from += BATCH) {
    const batch = pushes.slice(from, from + BATCH);
    const answer = await fetch(setting('PUSH_SERVICE_URL') || PUSH_SERVICE, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(
        batch.map(({ push_token, title, body, data, category, place, is_quiet }) => ({
          to: push_token,
          title,
          body,
          data,
          ...(is_quiet
            ? { channelId: 'quiet', interruptionLevel: 'passive' }
            : { channelId: 'default', sound: 'default' }),
          ...(category && { categoryId: category }),
          ...(place && { tag: place, collapseId: place }),
        })),
      ),
    });
    if (!answer.ok) throw new Error(`The push service answered ${answer.status}`);
    const { data: tickets } = (await answer.json()) as {
      data: { status: string; details?: { error?: string } }[];
    };
    for (const [index, ticket] of tickets.entries()) {
      if (ticket.status === 'ok') sent++;
      else if (ticket.details?.error === 'DeviceNotRegistered') {
        const token = encodeURIComponent(batch[index].push_token);
        await backend('PATCH', `/rest/v1/profiles?push_token=eq.${token}`, { push_token: null });
      }
    }
  }
  return json({ sent });
});
