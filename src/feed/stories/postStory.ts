import { writeTwice } from '../../core/backend/requests';
import { hiding } from '../../core/store/hiding';
import { createKeyed, useKeyed } from '../../core/store/keyed';
import { forgetWithPerson } from '../../core/store/personal';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { hasRow } from '../../data/kit/hasRow';
import { insertOnce } from '../../data/kit/insertOnce';
import { MEDIA, storeMedia, tooMuch } from '../../data/kit/storeMedia';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { dropPicked } from '../../device/files/readFile';
import { whenBack } from '../../device/network/connection';
import { loadStoryRings, type Story } from './stories';

const MAX_CAPTION = 500;
const HIDDEN = 'Others see it once you are out of hiding';

interface Upload {
  /** How much of the file has left, from 0 to 1. */
  part: number;
  /** Missing once the file is there and the story is on its way. */
  stop?: () => void;
}

/** By the id of who posts: goes on while the row is out of sight. */
const uploads = createKeyed<Upload | null>(null);
forgetWithPerson(() => {
  for (const [, upload] of uploads.entries()) upload?.stop?.();
  uploads.clear();
});

export const useStoryUpload = (userId: string | null) => useKeyed(uploads, userId ?? '');

/** The last story, while nobody could say whether it arrived. It was told to be missing: the next one takes its place. */
let unsure: string | null = null;
forgetWithPerson(() => {
  unsure = null;
});

const isThere = (id: string, media_url?: string) =>
  hasRow('StoriesRow.isThere', 'stories', { id, ...(media_url && { media_url }) });

/** Once the connection is back it turns out whether the story arrived. */
function findOut(userId: string, id: string) {
  const end = whenBack(async () => {
    const arrived = unsure === id ? await isThere(id) : false;
    if (arrived === undefined) return;
    end();
    if (unsure !== id) return;
    unsure = null;
    if (!arrived) return;
    tell('Your last story did arrive.');
    void loadStoryRings(userId);
  });
}

async function store(
  label: string,
  userId: string,
  row: Pick<Story, 'media_url' | 'media_type' | 'caption'>,
) {
  // It would show them in front of the word that hides them.
  if (await hiding.isDue(userId)) return false;
  const id = unsure ?? newId();
  unsure = null;
  const story = { id, user_id: userId, ...row };
  const isStored = await writeTwice(label, () => insertOnce('stories', story));
  const stands = isStored || (await isThere(id, row.media_url));
  if (stands === undefined) {
    unsure = id;
    findOut(userId, id);
  }
  return !!stands;
}

/** The upload says itself what is wrong with a file; all else is the connection. */
const uploadProblem = (error: unknown) => {
  const message = messageOf(error);
  return /^Upload failed|storage/i.test(message) ? 'Upload failed — check your connection' : message;
};

async function upload(userId: string, file: PickedMedia) {
  const stopping = new AbortController();
  const { signal } = stopping;
  const stop = () => stopping.abort();
  uploads.set(userId, { part: 0, stop });
  try {
    const url = await storeMedia('story', file, {
      signal,
      onProgress: (part) => signal.aborted || uploads.set(userId, { part, stop }),
    });
    if (signal.aborted) return null;
    uploads.set(userId, { part: 1 });
    return url;
  } catch (error) {
    if (!signal.aborted) tell(uploadProblem(error), 'error');
    return null;
  }
}

/** Lets the user pick a photo or short video and shows it to their followers for a day. */
export async function postStory(userId: string, hides: boolean) {
  const picked = await pickMedia({
    kinds: ['images', 'videos'],
    crop: [9, 16],
    maxSeconds: MEDIA.story.seconds,
  });
  if (!picked) return tell('Photo library access is required to post a story.', 'error');
  const [file] = picked;
  if (!file || uploads.get(userId)) return;
  try {
    const problem = tooMuch('story', file);
    if (problem) return tell(problem, 'error');
    const url = await upload(userId, file);
    if (!url) return;
    const isVideo = file.type === 'video' || file.mimeType?.startsWith('video/');
    const row = { media_url: url, media_type: isVideo ? 'video' : 'image', caption: '' };
    if (!(await store('StoriesRow.addStory', userId, row))) return tell('Could not post story', 'error');
    await loadStoryRings(userId);
    tell(`Story posted! ${hides ? HIDDEN : 'Visible for 24 hours'}`, 'success');
  } finally {
    uploads.set(userId, null);
    // Whoever tries again picks anew.
    void dropPicked(file.uri);
  }
}

/** Shows somebody's story among the user's own. */
export async function reshareStory(
  userId: string,
  { media_url, media_type, caption }: Story,
  author: string,
  hides: boolean,
) {
  const via = author ? `↻ via @${author}` : '↻ Reshared';
  const row = {
    media_url,
    media_type,
    caption: [via, caption].filter(Boolean).join(' · ').slice(0, MAX_CAPTION),
  };
  if (!(await store('StoriesRow.reshare', userId, row))) {
    return tell('Could not reshare — try again', 'error');
  }
  await loadStoryRings(userId);
  tell(hides ? `Reshared! ${HIDDEN}` : 'Reshared to your story for 24 hours', 'success');
}
