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
  /** In bytes, when the device says so. */
  size?: number;
  width: number;
  height: number;
  durationMs?: number;
}

export interface PickOptions {
  /** What may be picked; pictures alone when not given. */
  kinds?: ('images' | 'videos')[];
  /** How many at most; one when not given. */
  max?: number;
  /** Lets the user cut one picture, to these proportions or to any, where the device can. */
  crop?: [width: number, height: number] | 'free';
  /** Takes a new one instead. */
  camera?: boolean;
  quality?: number;
  /** Whoever asks refuses a longer video. */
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

/** What the user picked: nothing when they thought better of it, null when access is refused. */
export async function pickMedia(options: PickOptions = {}): Promise<PickedMedia[] | null> {
  // Asked a second time before the first picker covers the app, an iPhone shows one that hands over nothing.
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
  // An iPhone only cuts squares, and lets nobody leave it out.
  const isCut = max === 1 && !!crop && (PLATFORM === 'android' || isSquare(crop));
  const launch = camera ? picker.launchCameraAsync : picker.launchImageLibraryAsync;
  try {
    const { assets } = await withSystemUi(() =>
      launch({
        mediaTypes: kinds,
        allowsMultipleSelection: max > 1,
        selectionLimit: max,
        allowsEditing: isCut,
        aspect: crop === 'free' ? undefined : crop,
        // An Android phone would draw each one anew, which takes its time and lets a GIF stand still. Uploads are drawn anyway.
        quality: PLATFORM === 'android' && !isCut ? 1 : quality,
        videoMaxDuration: maxSeconds,
      }),
    );
    const picked = (assets ?? []).slice(0, max).map(pickedMediaOf);
    // Ten minutes are a gigabyte or more, and the next try brings as much. What was filmed just now stands nowhere else.
    for (const { uri, durationMs = 0 } of picked)
      if (maxSeconds && !camera && durationMs > (maxSeconds + 1) * 1000) await deletePickedCopy(uri);
    return picked;
  } catch {
    if (camera) return null;
    // The system's own picker needs no permission: an iPhone keeps older photos in iCloud, and there may be no signal.
    showToast('This could not be opened. Photos that are kept online need a connection.', 'error');
    return [];
  }
}

/** The film whose camera left this app no room, so that Android ended it: told once, after its next start. */
export async function recoverRecordedVideo(): Promise<PickedMedia | undefined> {
  const { getPendingResultAsync } = await import('expo-image-picker');
  const pending = await getPendingResultAsync().catch(() => null);
  const [video] = (pending && 'assets' in pending && pending.assets) || [];
  return video?.type === 'video' ? pickedMediaOf(video) : undefined;
}
