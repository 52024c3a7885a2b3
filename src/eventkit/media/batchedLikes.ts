import { onSignOut } from '../../core/store/userSession';
import { originalPictureUrl } from '../../core/text/thumb';
import { getMediaLikes, type MediaLikes } from './mediaLikes';

const BATCH_DELAY_MS = 120;
const MAX_URLS_PER_BATCH = 200;
const CACHE_TTL_MS = 60_000;

interface LikesBatch {
  userId: string | null;
  loadedAt: number;
  urls: Set<string>;
  response: Promise<MediaLikes>;
}

let openBatch: LikesBatch | null = null;
let batchByUrl = new Map<string, LikesBatch>();
let getUpcomingMedia: (eventId: string) => string[] = () => [];

onSignOut(() => {
  openBatch = null;
  batchByUrl = new Map();
});

/**
 * Registers a function that returns the pictures after those of an event. Their likes are loaded in the same
 * request.
 */
export const setUpcomingMediaSource = (next: typeof getUpcomingMedia) => {
  getUpcomingMedia = next;
};

const isBatchFresh = (batch: LikesBatch | undefined, userId: string | null) =>
  !!batch && batch.userId === userId && Date.now() - batch.loadedAt < CACHE_TTL_MS;

function startBatch(userId: string | null, eventId?: string | null) {
  const urls = new Set<string>();
  const batch: LikesBatch = {
    userId,
    loadedAt: Date.now(),
    urls,
    response: new Promise((resolve) => setTimeout(resolve, BATCH_DELAY_MS)).then(async () => {
      if (openBatch === batch) openBatch = null;
      for (const url of eventId ? getUpcomingMedia(eventId).map(originalPictureUrl) : []) {
        if (urls.size >= MAX_URLS_PER_BATCH) break;
        if (!isBatchFresh(batchByUrl.get(url), userId)) add(url, batch);
      }
      const likes = await getMediaLikes([...urls], userId);
      // Nothing was read, so allow the next call to retry.
      if (!Object.keys(likes).length) clearCachedLikes([...urls]);
      return likes;
    }),
  };
  return batch;
}

function add(url: string, batch: LikesBatch) {
  batch.urls.add(url);
  batchByUrl.set(url, batch);
}

/** Removes likes from the cache after a change. */
export function clearCachedLikes(urls: string[]) {
  for (const url of urls) batchByUrl.delete(url);
}

/** Returns the likes of pictures by URL. Calls within a short time share one request. */
export async function readBatchedLikes(
  urls: string[],
  userId: string | null,
  eventId?: string | null,
): Promise<MediaLikes> {
  if (batchByUrl.size > 1000) batchByUrl = new Map();
  for (const url of urls) {
    if (isBatchFresh(batchByUrl.get(url), userId)) continue;
    if (!openBatch || openBatch.userId !== userId || openBatch.urls.size >= MAX_URLS_PER_BATCH)
      openBatch = startBatch(userId, eventId);
    add(url, openBatch);
  }
  const batches = new Set(urls.flatMap((url) => batchByUrl.get(url) ?? []));
  const responses = await Promise.all([...batches].map(({ response }) => response));
  return Object.assign({}, ...responses);
}
