import { backendClient } from '../../core/backend/backendClient';
import { AGAIN, callWrite } from '../../core/backend/requests';
import { isUuid } from '../../core/text/cleaning';

const BATCH_MS = 10_000;

type View = { reel_id: string; viewer_id: string };

const queue = new Map<string, View>();
let timer: ReturnType<typeof setTimeout> | undefined;
let flushing = false;

const store = (views: View | View[]) =>
  backendClient
    .from('reel_views')
    .upsert(views as View[], { onConflict: 'reel_id,viewer_id', ignoreDuplicates: true });

function schedule() {
  if (timer || flushing || !queue.size) return;
  timer = setTimeout(flush, BATCH_MS);
}

async function flush() {
  timer = undefined;
  flushing = true;
  const batch = [...queue.values()];
  queue.clear();
  await callWrite(
    'ReelsAnalytics.flush',
    [
      () => store(batch),
      // One reel that is gone by now must not cost the others their views.
      async () => {
        for (const view of batch) await store(view);
        return true;
      },
    ],
    AGAIN,
  );
  flushing = false;
  schedule();
}

export const ReelsAnalytics = {
  /** Views leave in batches, each viewer and reel once. */
  queueView(reelId: string, viewerId: string | null | undefined) {
    if (!viewerId || !isUuid(reelId)) return;
    queue.set(`${reelId}:${viewerId}`, { reel_id: reelId, viewer_id: viewerId });
    schedule();
  },
};
