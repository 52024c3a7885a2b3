import type { ImagePickerAsset } from 'expo-image-picker';
import { PLATFORM } from '../../core/settings/platform';
import { showToast } from '../../core/toast';
import { ensurePermission } from '../permission';
import { withSystemUi } from '../systemUi';
import { deletePickedCopy } from './readFile';

export interface PickedMedia {
  uri: string;
  type: 'image' | 'video';
  mimeType?: string;
  name?: string;
  /** In bytes, if known. */
  size?: number;
  width: number;
  height: number;
  durationMs?: number;
}

export interface PickOptions {
  /** Media types to choose from. Default: images only. */
  kinds?: ('images' | 'videos')[];
  /** Maximum number of files. Default: 1. */
  max?: number;
  /** Lets the user crop a single image to this aspect ratio, where the device supports it. */
  crop?: [width: number, height: number] | 'free';
  /** Opens the camera instead of the library. */
  camera?: boolean;
  quality?: number;
  /** Maximum length of a recording in seconds. The caller rejects longer videos from the library. */
  maxSeconds?: number;
}

const isSquare = (crop: PickOptions['crop']) => Array.isArray(crop) && crop[0] === crop[1];

const pickedMediaOf = (asset: ImagePickerAsset): PickedMedia => ({
  uri: asset.uri,
  type: asset.type === 'video' ? 'video' : 'image',
  mimeType: asset.mimeType,
  name: asset.fileName ?? undefined,
  size: asset.fileSize,
  width: asset.width,
  height: asset.height,
  durationMs: asset.duration ?? undefined,
});

const DOUBLE_TAP_MS = 1000;
let pickerOpenedAt = 0;

/** Returns the picked files, an empty array if the user cancelled, or null if access was refused. */
export async function pickMedia(options: PickOptions = {}): Promise<PickedMedia[] | null> {
  // iOS: calling the picker again before the first one is presented opens a picker that returns no assets.
  // Ignore double taps.
  if (Date.now() - pickerOpenedAt < DOUBLE_TAP_MS) return [];
  pickerOpenedAt = Date.now();
  try {
    return await pick(options);
  } finally {
    pickerOpenedAt = 0;
  }
}

async function pick({
  kinds = ['images'],
  max = 1,
  crop,
  camera = false,
  quality = 0.85,
  maxSeconds,
}: PickOptions): Promise<PickedMedia[] | null> {
  const picker = await import('expo-image-picker');
  const { getCameraPermissionsAsync, requestCameraPermissionsAsync } = picker;
  if (camera && !(await ensurePermission(getCameraPermissionsAsync, requestCameraPermissionsAsync)))
    return null;
  // iOS can only crop photos to squares, and the user can't skip the cropping.
  const isCropped = max === 1 && !!crop && (PLATFORM === 'android' || isSquare(crop));
  const launch = camera ? picker.launchCameraAsync : picker.launchImageLibraryAsync;
  try {
    const { assets } = await withSystemUi(() =>
      launch({
        mediaTypes: kinds,
        allowsMultipleSelection: max > 1,
        selectionLimit: max,
        allowsEditing: isCropped,
        aspect: crop === 'free' ? undefined : crop,
        // Android: a lower quality re-encodes every image, which is slow and drops GIF animation. Uploads are
        // resized later anyway.
        quality: PLATFORM === 'android' && !isCropped ? 1 : quality,
        videoMaxDuration: maxSeconds,
      }),
    );
    const pickedMedia = (assets ?? []).slice(0, max).map(pickedMediaOf);
    // Delete the picker's copies of videos that are too long: ten minutes can take over a gigabyte. Keep
    // recordings, which exist only as this copy.
    for (const { uri, durationMs = 0 } of pickedMedia)
      if (maxSeconds && !camera && durationMs > (maxSeconds + 1) * 1000) await deletePickedCopy(uri);
    return pickedMedia;
  } catch {
    if (camera) return null;
    // The system picker needs no permission, so this is a failed download. iOS keeps older photos in iCloud.
    showToast('This could not be opened. Photos that are kept online need a connection.', 'error');
    return [];
  }
}

/**
 * Returns a recording once after a restart, because Android may kill the app while its camera is recording.
 */
export async function recoverRecordedVideo(): Promise<PickedMedia | undefined> {
  const { getPendingResultAsync } = await import('expo-image-picker');
  const pending = await getPendingResultAsync().catch(() => null);
  const [video] = (pending && 'assets' in pending && pending.assets) || [];
  return video?.type === 'video' ? pickedMediaOf(video) : undefined;
}
