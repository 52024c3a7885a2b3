import { forgetWithPerson } from '../../core/store/personal';
import { getMediaLikes, type MediaLikes } from './mediaLikes';

const GATHER_MS = 120;
/** So many pictures at most are asked about at once. */
const MOST = 200;
/** So long an answer serves whoever asks again. */
const FRESH_MS = 60_000;

interface Batch {
  userId: string | null;
  at: number;
  urls: Set<string>;
  answer: Promise<MediaLikes>;
}

let gathering: Batch | null = null;
let batchOf = new Map<string, Batch>();
let coming: (eventId: string) => string[] = () => [];

forgetWithPerson(() => {
  gathering = null;
  batchOf = new Map();
});

/** Says which pictures will probably be looked at after those of an event: they are read along. */
export const setComingPictures = (next: typeof coming) => {
  coming = next;
};

const isFresh = (batch: Batch | undefined, userId: string | null) =>
  !!batch && batch.userId === userId && Date.now() - batch.at < FRESH_MS;

function begin(userId: string | null, eventId?: string | null) {
  const urls = new Set<string>();
  const batch: Batch = {
    userId,
    at: Date.now(),
    urls,
    answer: new Promise((resolve) => setTimeout(resolve, GATHER_MS)).then(async () => {
      if (gathering === batch) gathering = null;
      for (const url of eventId ? coming(eventId) : []) {
        if (urls.size >= MOST) break;
        if (!isFresh(batchOf.get(url), userId)) add(url, batch);
      }
      const likes = await getMediaLikes([...urls], userId);
      // What could not be read is asked for again.
      if (!Object.keys(likes).length) forgetLikes([...urls]);
      return likes;
    }),
  };
  return batch;
}

function add(url: string, batch: Batch) {
  batch.urls.add(url);
  batchOf.set(url, batch);
}

/** After a change: the next to ask reads anew. */
export function forgetLikes(urls: string[]) {
  for (const url of urls) batchOf.delete(url);
}

/** The likes of some pictures. What is asked for at about the same time is read in one request. */
export async function readLikes(
  urls: string[],
  userId: string | null,
  eventId?: string | null,
): Promise<MediaLikes> {
  if (batchOf.size > 1000) batchOf = new Map();
  for (const url of urls) {
    if (isFresh(batchOf.get(url), userId)) continue;
    if (!gathering || gathering.userId !== userId || gathering.urls.size >= MOST)
      gathering = begin(userId, eventId);
    add(url, gathering);
  }
  const batches = new Set(urls.flatMap((url) => batchOf.get(url) ?? []));
  const answers = await Promise.all([...batches].map(({ answer }) => answer));
  return Object.assign({}, ...answers);
}
