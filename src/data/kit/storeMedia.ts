import { backendClient } from '../../core/backend/backendClient';
import { NETWORK_ERROR } from '../../core/backend/networkError';
import { callRead } from '../../core/backend/requests';
import { onSignOut } from '../../core/store/userSession';
import { storageExtension } from '../../core/text/mediaTypes';
import type { PickedMedia } from '../../device/files/pickMedia';
import {
  removeFromStorage,
  type StorageUploadOptions,
  uploadToStorage,
} from '../../device/files/uploadToStorage';
import { refusalText } from './refusal';

interface MediaRules {
  bucket: 'event-media' | 'avatars' | 'chat_media' | 'reels';
  /** The longest video, and the largest file where that is less than the storage takes. */
  seconds?: number;
  megabytes?: number;
  /** What many of them are called, where it isn't simply videos. */
  called?: string;
}

/** Photos and videos by what they are for. Nobody guesses where a file lies, and its address names nobody. */
export const MEDIA_RULES = {
  event: { bucket: 'event-media' },
  gallery: { bucket: 'event-media', seconds: 60 },
  story: { bucket: 'event-media', seconds: 15, megabytes: 100, called: 'stories' },
  moment: { bucket: 'event-media' },
  logo: { bucket: 'event-media' },
  reel: { bucket: 'reels', seconds: 60 },
  chat: { bucket: 'chat_media' },
  avatar: { bucket: 'avatars' },
  cover: { bucket: 'avatars' },
  /** Of the profile's own gallery. */
  profile: { bucket: 'event-media' },
} satisfies Record<string, MediaRules>;

export type MediaKind = keyof typeof MEDIA_RULES;
export type PickedFile = Pick<PickedMedia, 'uri'> & Partial<PickedMedia>;

const BYTES_PER_MB = 1_048_576;
/** Phones cut a video to about its longest. */
const DURATION_TOLERANCE_MS = 500;

/** Why a file is too much for what it is picked for, in words for the user; null when it is not. */
export function mediaLimitError(
  kind: MediaKind,
  { size = 0, durationMs = 0 }: Partial<PickedMedia>,
): string | null {
  const { seconds, megabytes, called = 'videos' }: MediaRules = MEDIA_RULES[kind];
  if (megabytes && size > megabytes * BYTES_PER_MB)
    return `File too large — max ${megabytes} MB for ${called}.`;
  if (seconds && durationMs > seconds * 1000 + DURATION_TOLERANCE_MS)
    return `${called[0].toUpperCase()}${called.slice(1)} last up to ${seconds} seconds. Cut the video, or choose a shorter one.`;
  return null;
}

/** Where files were stored in this run of the app: when what one was for failed, the next try sends nothing anew. */
const stored = new Map<string, string>();
/** Where files went whose answer got lost: they may lie there, and go there again. */
const pendingFolders = new Map<string, string>();
onSignOut(() => {
  stored.clear();
  pendingFolders.clear();
});

/** Stores a picked photo or video and answers its address; raises with a message for the user. */
export async function storeMedia(
  kind: MediaKind,
  file: PickedFile,
  leaving: StorageUploadOptions = {},
): Promise<string> {
  const { uri, type, mimeType, name } = file;
  const key = `${kind}:${uri}`;
  const storedUrl = stored.get(key);
  if (storedUrl) return storedUrl;
  const problem = mediaLimitError(kind, file);
  if (problem) throw new Error(problem);
  let refusal: string | null = null;
  const requestFolder = async () => {
    const response = await backendClient.rpc('new_folder');
    refusal = refusalText(response.error);
    return response;
  };
  const folder = pendingFolders.get(key) ?? (await callRead('storeMedia.folder', requestFolder));
  if (!folder) throw new Error(refusal ?? `Upload failed: ${NETWORK_ERROR}`);
  // The text of a picture that has no file would be a long key.
  const isFile = !uri.startsWith('data:');
  if (isFile) pendingFolders.set(key, folder);
  const ending = storageExtension(mimeType ?? (type === 'video' ? 'video/mp4' : null), name || uri);
  const url = await uploadToStorage(uri, MEDIA_RULES[kind].bucket, `${folder}/${kind}.${ending}`, {
    mimeType,
    isShort: 'seconds' in MEDIA_RULES[kind] && !!file.durationMs,
    ...leaving,
  });
  pendingFolders.delete(key);
  if (isFile) stored.set(key, url);
  return url;
}

/** Removes one of the user's own files; false when it is still there. */
export function removeMedia(url: string): Promise<boolean> {
  // Picked once more, the same photo is sent once more.
  for (const [key, address] of stored) if (address === url) stored.delete(key);
  return removeFromStorage(url);
}
