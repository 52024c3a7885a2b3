import { onSignOut } from '../../core/store/userSession';
import { getMediaLikes, type MediaLikes } from './mediaLikes';

const BATCH_DELAY_MS = 120;
/** So many pictures at most are asked about at once. */
const MAX_URLS_PER_BATCH = 200;
/** So long an answer serves whoever asks again. */
const CACHE_TTL_MS = 60_000;

interface LikesBatch {
  userId: string | null;
  at: number;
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

/** Says which pictures will probably be looked at after those of an event: they are read along. */
export const setUpcomingMediaSource = (next: typeof getUpcomingMedia) => {
  getUpcomingMedia = next;
};

const isBatchFresh = (batch: LikesBatch | undefined, userId: string | null) =>
  !!batch && batch.userId === userId && Date.now() - batch.at < CACHE_TTL_MS;

function startBatch(userId: string | null, eventId?: string | null) {
  const urls = new Set<string>();
  const batch: LikesBatch = {
    userId,
    at: Date.now(),
    urls,
    response: new Promise((resolve) => setTimeout(resolve, BATCH_DELAY_MS)).then(async () => {
      if (openBatch === batch) openBatch = null;
      for (const url of eventId ? getUpcomingMedia(eventId) : []) {
        if (urls.size >= MAX_URLS_PER_BATCH) break;
        if (!isBatchFresh(batchByUrl.get(url), userId)) add(url, batch);
      }
      const likes = await getMediaLikes([...urls], userId);
      // What could not be read is asked for again.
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

/** After a change: the next to ask reads anew. */
export function clearCachedLikes(urls: string[]) {
  for (const url of urls) batchByUrl.delete(url);
}

/** The likes of some pictures. What is asked for at about the same time is read in one request. */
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
