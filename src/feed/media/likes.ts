import { getMediaLikes, type MediaLikes } from '../../ui/media/mediaLikes';

const GATHER_MS = 120;
/** More addresses make a request too long. */
const MOST = 20;

interface Batch {
  userId: string | null;
  urls: Set<string>;
  answer: Promise<MediaLikes>;
}

let open: Batch | null = null;

function begin(userId: string | null) {
  const urls = new Set<string>();
  const batch: Batch = {
    userId,
    urls,
    answer: new Promise((resolve) => setTimeout(resolve, GATHER_MS)).then(() => {
      if (open === batch) open = null;
      return getMediaLikes([...urls], userId);
    }),
  };
  return batch;
}

/** The likes of some pictures. What is asked for at about the same time is read in one request. */
export function readLikes(urls: string[], userId: string | null): Promise<MediaLikes> {
  if (!open || open.userId !== userId || open.urls.size + urls.length > MOST) open = begin(userId);
  for (const url of urls) open.urls.add(url);
  return open.answer;
}
