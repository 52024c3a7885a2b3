import { feature } from '../../core/settings/features';
import { hiding } from '../../core/store/hiding';
import { createKeyed, useKeyed } from '../../core/store/keyed';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { GalleryManager } from '../../data/events/galleryManager';
import { refusalText } from '../../data/kit/refusal';
import { MEDIA, storeMedia, tooMuch } from '../../data/kit/storeMedia';
import { GamificationEngine } from '../../data/progress/gamificationEngine';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { dropPicked } from '../../device/files/readFile';

interface Picture {
  id: string;
  file: PickedMedia;
}

interface Upload {
  /** How much of the file has left, from 0 to 1; null while nothing is on its way. */
  part: number | null;
  /** Stored, but not in the gallery yet: the next try goes on from there. */
  waiting?: Picture;
}

/** By event: goes on while its gallery is closed. */
const uploads = createKeyed<Upload>({ part: null });
forgetWithPerson(uploads.clear);

export const useGalleryUpload = (eventId: string) => useKeyed(uploads, eventId);

async function pick(): Promise<Picture | undefined> {
  const picked = await pickMedia({
    kinds: ['images', 'videos'],
    crop: 'free',
    quality: 0.8,
    maxSeconds: MEDIA.gallery.seconds,
  });
  if (!picked) return void tell('Photo library permission is required.', 'error');
  const [file] = picked;
  const problem = file && tooMuch('gallery', file);
  if (problem) return void tell(problem, 'error');
  return file && { id: newId(), file };
}

async function store(
  event_id: string,
  user_id: string,
  { id, file }: Picture,
  onProgress: (part: number) => void,
) {
  const url = await storeMedia('gallery', file, { onProgress });
  // It would name them, and where they are, in front of the word that hides them.
  if (await hiding.isDue(user_id)) return false;
  const isVideo = file.type === 'video' || !!file.mimeType?.startsWith('video/');
  return GalleryManager.add({ id, event_id, user_id, url, media_type: isVideo ? 'video' : 'image' });
}

async function reward(userId: string) {
  const coins = await GamificationEngine.awardCoins(userId, 'gallery_post');
  // They are no bought coins, and buy nothing before the hub is launched.
  if (coins > 0 && feature('business')) tell('+50 reach coins awarded!', 'success');
}

/** Lets somebody pick a photo or video and shows it to everybody at the event; answers whether it is there. */
export async function addToGallery(eventId: string, userId: string | null): Promise<boolean> {
  if (!userId) {
    tell('Sign in to add photos to the gallery!', 'info');
    return false;
  }
  const { part, waiting } = uploads.get(eventId);
  if (part !== null) return false;
  const picture = waiting ?? (await pick());
  if (!picture) return false;
  const isSame = samePerson();
  const show = (upload: Upload) => isSame() && uploads.set(eventId, upload);
  show({ part: 0 });
  try {
    const isAdded = await store(eventId, userId, picture, (sent) => show({ part: sent }));
    if (!isSame()) return false;
    show({ part: null, waiting: isAdded ? undefined : picture });
    if (!isAdded) {
      tell('Photo uploaded but gallery save failed. Contact your admin.', 'info');
      return false;
    }
  } catch (error) {
    if (!isSame()) return false;
    const refusal = refusalText(error);
    // The gallery takes no more just now: the file lies there already.
    show({ part: null, waiting: refusal ? picture : undefined });
    const message = refusal ?? messageOf(error);
    tell(message.startsWith('Upload failed') ? message : `Upload failed: ${message}`, 'error');
    return false;
  }
  void dropPicked(picture.file.uri);
  tell('Photo added to gallery!', 'success');
  void reward(userId);
  return true;
}
