import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { isUuid } from '../../core/text/sanitize';

const BATCH_DELAY_MS = 10_000;

type ReelView = { reel_id: string; viewer_id: string };

const viewQueue = new Map<string, ReelView>();
let flushTimer: ReturnType<typeof setTimeout> | undefined;
let isFlushing = false;

const store = (views: ReelView | ReelView[]) =>
  backendClient
    .from('reel_views')
    .upsert(views as ReelView[], { onConflict: 'reel_id,viewer_id', ignoreDuplicates: true });

function schedule() {
  if (flushTimer || isFlushing || !viewQueue.size) return;
  flushTimer = setTimeout(flush, BATCH_DELAY_MS);
}

async function flush() {
  flushTimer = undefined;
  isFlushing = true;
  const batch = [...viewQueue.values()];
  viewQueue.clear();
  await callWrite('ReelsAnalytics.flush', [
    () => store(batch),
    // Store the views one by one, because a deleted reel makes the whole batch fail.
    async () => {
      for (const view of batch) await store(view);
      return true;
    },
  ]);
  isFlushing = false;
  schedule();
}

export const ReelsAnalytics = {
  /** Queues a view. Views are sent in batches, once per viewer and reel. */
  queueView(reelId: string, viewerId: string | null | undefined) {
    if (!viewerId || !isUuid(reelId)) return;
    viewQueue.set(`${reelId}:${viewerId}`, { reel_id: reelId, viewer_id: viewerId });
    schedule();
  },
};
