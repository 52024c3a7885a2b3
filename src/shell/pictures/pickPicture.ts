import { showToast } from '../../core/toast';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { cropPhoto } from '../../device/photo/cropPhoto';
import { openScreen } from '../screens';
import { type AspectRatio, type CropArea, hasAspectRatio } from './cropArea';

export type PictureKind = 'avatar' | 'cover' | 'gallery';

const ASPECT_RATIOS: Record<PictureKind, AspectRatio | null> = {
  avatar: [1, 1],
  cover: [16, 9],
  gallery: null,
};

/** Asks the user to crop the picture if the system's picker hasn't done so. */
async function cropToRatio(media: PickedMedia, shape: AspectRatio): Promise<PickedMedia | undefined> {
  const { uri, width, height } = media;
  if (hasAspectRatio(media, shape)) return media;
  const area = await new Promise<CropArea | null>((resolve) => {
    if (!openScreen('cutPicture', { uri, width, height, shape, onCut: resolve })) resolve(null);
  });
  if (!area) return undefined;
  try {
    return { ...media, ...(await cropPhoto(uri, area, media.mimeType)), name: undefined, size: undefined };
  } catch {
    return void showToast('This photo could not be cut. Try another one.', 'error');
  }
}

/**
 * Lets the user choose a picture and crop it to the aspect ratio of its kind. The gallery accepts uncropped
 * pictures and videos.
 */
export async function pickPicture(kind: PictureKind): Promise<PickedMedia | undefined> {
  const aspectRatio = ASPECT_RATIOS[kind];
  const assets = await pickMedia({
    kinds: aspectRatio ? ['images'] : ['images', 'videos'],
    crop: aspectRatio ? [aspectRatio[0], aspectRatio[1]] : undefined,
  });
  if (!assets) return void showToast('Photo library permission needed', 'error');
  const [media] = assets;
  if (media?.type === 'image' && !media.width)
    return void showToast('This photo could not be opened here. Please use a JPG or PNG.', 'error');
  return media && aspectRatio ? cropToRatio(media, aspectRatio) : media;
}
