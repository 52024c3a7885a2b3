import { refusalText } from '../../core/backend/requests';
import { feature } from '../../core/settings/features';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { pendingPrivacyChange } from '../../core/store/pendingPrivacyChange';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import { newId } from '../../core/text/ids';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { GalleryManager } from '../../data/events/galleryManager';
import { MEDIA_RULES, mediaLimitError, storeMedia } from '../../data/kit/storeMedia';
import { GamificationEngine } from '../../data/progress/gamificationEngine';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { deletePickedCopy } from '../../device/files/readFile';

interface PickedGalleryItem {
  id: string;
  file: PickedMedia;
}

interface GalleryUpload {
  /** Uploaded share of the file, from 0 to 1; null if no upload is running. */
  progress: number | null;
  /** File that is uploaded but not in the gallery yet. The next attempt reuses it. */
  pendingItem?: PickedGalleryItem;
}

/** Uploads by event id. They continue while the gallery is closed. */
const galleryUploads = createKeyedStore<GalleryUpload>({ progress: null });
onSignOut(galleryUploads.clear);

export const useGalleryUpload = (eventId: string) => useKeyedValue(galleryUploads, eventId);

async function pick(): Promise<PickedGalleryItem | undefined> {
  const pickedMedia = await pickMedia({
    kinds: ['images', 'videos'],
    crop: 'free',
    quality: 0.8,
    maxSeconds: MEDIA_RULES.gallery.seconds,
  });
  if (!pickedMedia) return void showToast('Photo library permission is required.', 'error');
  const [file] = pickedMedia;
  const problem = file && mediaLimitError('gallery', file);
  if (problem) return void showToast(problem, 'error');
  return file && { id: newId(), file };
}

async function store(
  event_id: string,
  user_id: string,
  { id, file }: PickedGalleryItem,
  onProgress: (progress: number) => void,
) {
  const url = await storeMedia('gallery', file, { onProgress });
  // Don't add the photo while the switch to ghost mode is pending: it would show the user's name and
  // location.
  if (await pendingPrivacyChange.isPending(user_id)) return false;
  const isVideo = file.type === 'video' || !!file.mimeType?.startsWith('video/');
  const media_type = isVideo ? 'video' : 'image';
  const { isStored, reason, error } = await GalleryManager.add({ id, event_id, user_id, url, media_type });
  if (reason) throw error;
  return !!isStored;
}

async function awardUploadCoins(userId: string) {
  const coins = await GamificationEngine.awardCoins(userId, 'gallery_post');
  // Reach coins are only useful once the business hub is enabled.
  if (coins > 0 && feature('business')) showToast('+50 reach coins awarded!', 'success');
}

/** Lets the user pick a photo or video and adds it to the event's gallery. Returns whether it was added. */
export async function addToGallery(eventId: string, userId: string | null): Promise<boolean> {
  if (!userId) {
    showToast('Sign in to add photos to the gallery!', 'info');
    return false;
  }
  const { progress: currentProgress, pendingItem } = galleryUploads.get(eventId);
  if (currentProgress !== null) return false;
  const picture = pendingItem ?? (await pick());
  if (!picture) return false;
  const isSameSession = createSessionGuard();
  const show = (upload: GalleryUpload) => isSameSession() && galleryUploads.set(eventId, upload);
  show({ progress: 0 });
  try {
    const isAdded = await store(eventId, userId, picture, (progress) => show({ progress }));
    if (!isSameSession()) return false;
    show({ progress: null, pendingItem: isAdded ? undefined : picture });
    if (!isAdded) {
      showToast('Photo uploaded but gallery save failed. Contact your admin.', 'info');
      return false;
    }
  } catch (error) {
    if (!isSameSession()) return false;
    const refusal = refusalText(error);
    // The gallery rejected the item for now. Keep the uploaded file for the next attempt.
    show({ progress: null, pendingItem: refusal ? picture : undefined });
    const message = refusal ?? messageOf(error);
    showToast(message.startsWith('Upload failed') ? message : `Upload failed: ${message}`, 'error');
    return false;
  }
  void deletePickedCopy(picture.file.uri);
  showToast('Photo added to gallery!', 'success');
  void awardUploadCoins(userId);
  return true;
}
