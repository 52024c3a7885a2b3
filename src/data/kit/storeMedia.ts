import { currentUserId } from '../../core/backend/currentUser';
import { secretText } from '../../core/text/ids';
import { storageExtension } from '../../core/text/mediaTypes';
import type { PickedMedia } from '../../device/pickMedia';
import type { Sending } from '../../device/sendFile';
import { uploadToStorage } from '../../device/uploadToStorage';

/** What files are for, and the bucket that holds them. */
const MEDIA = {
  event: { bucket: 'event-media' },
  gallery: { bucket: 'event-media' },
  story: { bucket: 'event-media' },
  avatar: { bucket: 'avatars' },
  cover: { bucket: 'avatars' },
  chat: { bucket: 'chat_media' },
  reel: { bucket: 'reels' },
};

export type MediaKind = keyof typeof MEDIA;
export type PickedFile = Pick<PickedMedia, 'uri'> & Partial<Pick<PickedMedia, 'type' | 'mimeType' | 'name'>>;

/** Stores a picked photo or video and answers its address; raises with a message for the user. */
export async function storeMedia(
  kind: MediaKind,
  { uri, type, mimeType, name }: PickedFile,
  sending: Sending = {},
): Promise<string> {
  const ending = storageExtension(mimeType ?? (type === 'video' ? 'video/mp4' : null), name);
  // Nobody guesses the address of a file.
  const path = `${await currentUserId()}/${kind}_${secretText(24)}.${ending}`;
  return uploadToStorage(uri, MEDIA[kind].bucket, path, { mimeType, ...sending });
}
