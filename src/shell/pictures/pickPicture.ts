import { tell } from '../../core/tell';
import { type PickedMedia, pickMedia } from '../../device/files/pickMedia';
import { cutPhoto } from '../../device/photo/cutPhoto';
import { openDoor } from '../doors';
import { type Area, hasShape, type Shape } from './cutArea';

export type PictureKind = 'avatar' | 'cover' | 'gallery';

const SHAPES: Record<PictureKind, Shape | null> = { avatar: [1, 1], cover: [16, 9], gallery: null };

/** Where the device has not cut it, the person says which part counts. */
async function toShape(media: PickedMedia, shape: Shape): Promise<PickedMedia | undefined> {
  const { uri, width, height } = media;
  if (hasShape(media, shape)) return media;
  const area = await new Promise<Area | null>((resolve) => {
    if (!openDoor('cutPicture', { uri, width, height, shape, onCut: resolve })) resolve(null);
  });
  if (!area) return undefined;
  try {
    return { ...media, ...(await cutPhoto(uri, area, media.mimeType)), name: undefined, size: undefined };
  } catch {
    return void tell('This photo could not be cut. Try another one.', 'error');
  }
}

/** One picture in the shape of its place; for the gallery, as it is, or a video. */
export async function pickPicture(kind: PictureKind): Promise<PickedMedia | undefined> {
  const shape = SHAPES[kind];
  const picked = await pickMedia({
    kinds: shape ? ['images'] : ['images', 'videos'],
    crop: shape ? [shape[0], shape[1]] : undefined,
  });
  if (!picked) return void tell('Photo library permission needed', 'error');
  const [media] = picked;
  if (media?.type === 'image' && !media.width)
    return void tell('This photo could not be opened here. Please use a JPG or PNG.', 'error');
  return media && shape ? toShape(media, shape) : media;
}
