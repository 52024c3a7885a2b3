import { backendClient } from '../../core/backend/backendClient';
import { NETWORK_ERROR } from '../../core/backend/networkError';
import { callStore } from '../../core/backend/requests';
import { onSignOut } from '../../core/store/userSession';
import { storageExtension } from '../../core/text/mediaTypes';
import type { PickedMedia } from '../../device/files/pickMedia';
import {
  removeFromStorage,
  type StorageUploadOptions,
  uploadToStorage,
} from '../../device/files/uploadToStorage';

interface MediaRules {
  bucket: 'event-media' | 'avatars' | 'chat_media' | 'reels';
  /** Maximum video length. */
  seconds?: number;
  /** Upload limit, if it is below the general one (`MAX_UPLOAD_BYTES`). */
  megabytes?: number;
  /** Plural used in messages; "videos" by default. */
  nounPlural?: string;
}

/** Storage rules by purpose. File paths can't be guessed and don't reveal the user. */
export const MEDIA_RULES = {
  event: { bucket: 'event-media' },
  gallery: { bucket: 'event-media', seconds: 60 },
  story: { bucket: 'event-media', seconds: 15, megabytes: 100, nounPlural: 'stories' },
  moment: { bucket: 'event-media' },
  logo: { bucket: 'event-media' },
  reel: { bucket: 'reels', seconds: 60 },
  chat: { bucket: 'chat_media' },
  avatar: { bucket: 'avatars' },
  cover: { bucket: 'avatars' },
  /** Gallery on the user's profile. */
  profile: { bucket: 'event-media' },
} satisfies Record<string, MediaRules>;

export type MediaKind = keyof typeof MEDIA_RULES;
export type PickedFile = Pick<PickedMedia, 'uri'> & Partial<PickedMedia>;

const BYTES_PER_MB = 1_048_576;
/** Tolerance, because devices trim videos inexactly. */
const DURATION_TOLERANCE_MS = 500;

/** Returns why a file exceeds the limits, as a message for the user; null if it doesn't. */
export function mediaLimitError(
  kind: MediaKind,
  { size = 0, durationMs = 0 }: Partial<PickedMedia>,
): string | null {
  const { seconds, megabytes, nounPlural = 'videos' }: MediaRules = MEDIA_RULES[kind];
  if (megabytes && size > megabytes * BYTES_PER_MB)
    return `File too large — max ${megabytes} MB for ${nounPlural}.`;
  if (seconds && durationMs > seconds * 1000 + DURATION_TOLERANCE_MS)
    return `${nounPlural[0].toUpperCase()}${nounPlural.slice(1)} last up to ${seconds} seconds. Cut the video, or choose a shorter one.`;
  return null;
}

/**
 * URLs of files uploaded in this app run. If the write that needs the file fails, the retry doesn't upload it
 * again.
 */
const stored = new Map<string, string>();
/**
 * Folders of uploads without a response. A retry uses the same folder, because the file may already be there.
 */
const pendingFolders = new Map<string, string>();
onSignOut(() => {
  stored.clear();
  pendingFolders.clear();
});

/** Uploads a photo or video and returns its URL. Throws an error with a message for the user. */
export async function storeMedia(
  kind: MediaKind,
  file: PickedFile,
  uploadOptions: StorageUploadOptions = {},
): Promise<string> {
  const { uri, type, mimeType, name } = file;
  const key = `${kind}:${uri}`;
  const storedUrl = stored.get(key);
  if (storedUrl) return storedUrl;
  const problem = mediaLimitError(kind, file);
  if (problem) throw new Error(problem);
  let folder = pendingFolders.get(key);
  if (!folder) {
    const { data, reason } = await callStore('storeMedia.folder', () => backendClient.rpc('new_folder'));
    if (!data) throw new Error(reason ?? `Upload failed: ${NETWORK_ERROR}`);
    folder = data;
  }
  // Data URLs would be very long keys.
  const isFile = !uri.startsWith('data:');
  if (isFile) pendingFolders.set(key, folder);
  const ending = storageExtension(mimeType ?? (type === 'video' ? 'video/mp4' : null), name || uri);
  const url = await uploadToStorage(uri, MEDIA_RULES[kind].bucket, `${folder}/${kind}.${ending}`, {
    mimeType,
    isShort: 'seconds' in MEDIA_RULES[kind] && !!file.durationMs,
    ...uploadOptions,
  });
  pendingFolders.delete(key);
  if (isFile) stored.set(key, url);
  return url;
}

/** Deletes one of the user's own files. Returns false if it still exists. */
export function removeMedia(url: string): Promise<boolean> {
  // Forget the URL, so that picking the same photo again uploads it again.
  for (const [key, address] of stored) if (address === url) stored.delete(key);
  return removeFromStorage(url);
}
