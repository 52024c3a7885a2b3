import type { PickedMedia, PickOptions } from './pickMedia';

const DURATION_TIMEOUT_MS = 3000;

const chooseFiles = ({ kinds = ['images'], max = 1, camera }: PickOptions) =>
  new Promise<File[]>((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = kinds.map((kind) => (kind === 'videos' ? 'video/*' : 'image/*')).join(',');
    input.multiple = max > 1;
    if (camera) input.setAttribute('capture', 'environment');
    input.style.display = 'none';
    const finish = () => {
      input.remove();
      resolve([...(input.files ?? [])].slice(0, max));
    };
    input.addEventListener('change', finish);
    input.addEventListener('cancel', finish);
    document.body.append(input);
    input.click();
  });

/**
 * Returns the width and height in pixels, and the duration of videos. Files that the browser can't decode are
 * 0 × 0.
 */
async function readMediaInfo(uri: string, isVideo: boolean) {
  if (!isVideo) {
    const image = new Image();
    image.src = uri;
    await image.decode().catch(() => {});
    return { width: image.naturalWidth, height: image.naturalHeight };
  }
  const video = document.createElement('video');
  video.preload = 'metadata';
  await new Promise((resolve) => {
    video.onloadedmetadata = resolve;
    video.onerror = resolve;
    video.src = uri;
  });
  // Recorded videos report an infinite duration until the browser seeks to their end.
  if (video.duration === Number.POSITIVE_INFINITY) {
    await new Promise((resolve) => {
      video.ondurationchange = resolve;
      setTimeout(resolve, DURATION_TIMEOUT_MS);
      video.currentTime = Number.MAX_SAFE_INTEGER;
    });
  }
  const { videoWidth: width, videoHeight: height, duration } = video;
  return { width, height, durationMs: Number.isFinite(duration) ? duration * 1000 : undefined };
}

/** Returns the picked files, or an empty array if the user cancelled. Browsers don't support cropping. */
export async function pickMedia(options: PickOptions = {}): Promise<PickedMedia[] | null> {
  const files = await chooseFiles(options);
  return Promise.all(
    files.map(async (file) => {
      const uri = URL.createObjectURL(file);
      const isVideo = file.type.startsWith('video/');
      return {
        uri,
        type: isVideo ? ('video' as const) : ('image' as const),
        mimeType: file.type || undefined,
        name: file.name,
        size: file.size,
        ...(await readMediaInfo(uri, isVideo)),
      };
    }),
  );
}

/** Returns nothing: browsers keep the page alive while the camera is open. */
export const recoverRecordedVideo = async (): Promise<PickedMedia | undefined> => undefined;
