import { callWrite } from '../../core/backend/requests';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { onSignOut } from '../../core/store/userSession';
import { newId } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { hasRow } from '../../data/kit/hasRow';
import { insertOnce } from '../../data/kit/insertOnce';
import { MEDIA_RULES, mediaLimitError, storeMedia } from '../../data/kit/storeMedia';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { deletePickedCopy } from '../../device/files/readFile';
import { onReconnect } from '../../device/network/connection';
import { readStoryRings, type Story } from './stories';

const MAX_CAPTION_LENGTH = 500;
const HIDDEN_STORY_TEXT = 'Others see it once you are out of hiding';

interface StoryUpload {
  /** Uploaded share of the file, from 0 to 1. */
  progress: number;
  /** Cancels the upload. Undefined once the file is uploaded and the story is being saved. */
  stop?: () => void;
}

/** Uploads by user id. They continue while the row isn't visible. */
const storyUploads = createKeyedStore<StoryUpload | null>(null);
onSignOut(() => {
  for (const [, upload] of storyUploads.entries()) upload?.stop?.();
  storyUploads.clear();
});

export const useStoryUpload = (userId: string | null) => useKeyedValue(storyUploads, userId ?? '');

/**
 * Id of the last story if it is unknown whether it was stored. The app has shown an error, so the next story
 * reuses the id.
 */
let unconfirmedStoryId: string | null = null;
onSignOut(() => {
  unconfirmedStoryId = null;
});

const isStoryStored = (id: string, media_url?: string) =>
  hasRow('StoriesRow.isThere', 'stories', { id, ...(media_url && { media_url }) });

/** Checks on reconnect whether the story was stored. */
function confirmOnReconnect(userId: string, id: string) {
  const end = onReconnect(async () => {
    const isStored = unconfirmedStoryId === id ? await isStoryStored(id) : false;
    if (isStored === undefined) return;
    end();
    if (unconfirmedStoryId !== id) return;
    unconfirmedStoryId = null;
    if (!isStored) return;
    showToast('Your last story was posted.');
    void readStoryRings(userId);
  });
}

async function store(
  label: string,
  userId: string,
  row: Pick<Story, 'media_url' | 'media_type' | 'caption'>,
) {
  // Don't post the story while the switch to ghost mode is pending: it would make the user visible.
  if (await pendingPrivacyChange.isPending(userId)) return false;
  const id = unconfirmedStoryId ?? newId();
  unconfirmedStoryId = null;
  const story = { id, user_id: userId, ...row };
  const isStored = await callWrite(label, () => insertOnce('stories', story));
  const isPosted = isStored || (await isStoryStored(id, row.media_url));
  if (isPosted === undefined) {
    unconfirmedStoryId = id;
    confirmOnReconnect(userId, id);
  }
  return !!isPosted;
}

/**
 * Returns the text for an upload error: the error's own message if it is about the file, otherwise a
 * connection error.
 */
const uploadErrorText = (error: unknown) => {
  const message = messageOf(error);
  return /^Upload failed|storage/i.test(message) ? 'Upload failed — check your connection' : message;
};

async function upload(userId: string, file: PickedMedia) {
  const abortController = new AbortController();
  const { signal } = abortController;
  const cancel = () => abortController.abort();
  storyUploads.set(userId, { progress: 0, stop: cancel });
  try {
    const url = await storeMedia('story', file, {
      signal,
      onProgress: (progress) => signal.aborted || storyUploads.set(userId, { progress, stop: cancel }),
    });
    if (signal.aborted) return null;
    storyUploads.set(userId, { progress: 1 });
    return url;
  } catch (error) {
    if (!signal.aborted) showToast(uploadErrorText(error), 'error');
    return null;
  }
}

/** Lets the user pick a photo or short video and posts it as a story for 24 hours. */
export async function postStory(userId: string, isHidden: boolean) {
  const pickedMedia = await pickMedia({
    kinds: ['images', 'videos'],
    crop: [9, 16],
    maxSeconds: MEDIA_RULES.story.seconds,
  });
  if (!pickedMedia) return showToast('Photo library access is required to post a story.', 'error');
  const [file] = pickedMedia;
  if (!file || storyUploads.get(userId)) return;
  try {
    const problem = mediaLimitError('story', file);
    if (problem) return showToast(problem, 'error');
    const url = await upload(userId, file);
    if (!url) return;
    const isVideo = file.type === 'video' || file.mimeType?.startsWith('video/');
    const row = { media_url: url, media_type: isVideo ? 'video' : 'image', caption: '' };
    if (!(await store('StoriesRow.addStory', userId, row))) return showToast('Could not post story', 'error');
    await readStoryRings(userId);
    showToast(`Story posted! ${isHidden ? HIDDEN_STORY_TEXT : 'Visible for 24 hours'}`, 'success');
  } finally {
    storyUploads.set(userId, null);
    // Delete the copy: a retry picks a new file.
    void deletePickedCopy(file.uri);
  }
}

/** Posts another person's story as the user's own. */
export async function reshareStory(
  userId: string,
  { media_url, media_type, caption }: Story,
  author: string,
  isHidden: boolean,
) {
  const via = author ? `↻ via @${author}` : '↻ Reshared';
  const row = {
    media_url,
    media_type,
    caption: [via, caption].filter(Boolean).join(' · ').slice(0, MAX_CAPTION_LENGTH),
  };
  if (!(await store('StoriesRow.reshare', userId, row))) {
    return showToast('Could not reshare — try again', 'error');
  }
  await readStoryRings(userId);
  showToast(isHidden ? `Reshared! ${HIDDEN_STORY_TEXT}` : 'Reshared to your story for 24 hours', 'success');
}
