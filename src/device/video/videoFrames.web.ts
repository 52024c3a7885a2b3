/*
 * Plays no video but seeks a hidden element to each requested time, draws it on one canvas and
 * saves that as a JPEG blob URL. An error or timeout ends the loop and keeps the earlier frames.
 */
import { PHOTO_QUALITY } from '../photo/photoSize';

const EVENT_TIMEOUT_MS = 5000;

const waitForEvent = (video: HTMLVideoElement, event: string) =>
  new Promise((resolve, reject) => {
    video.addEventListener(event, resolve, { once: true });
    video.addEventListener('error', reject, { once: true });
    // Has no effect once the event has settled the promise.
    setTimeout(reject, EVENT_TIMEOUT_MS);
  });

/** Saves frames at these times as local image files. Returns fewer if the video can't be decoded. */
export async function extractVideoFrames(uri: string, seconds: number[], height: number): Promise<string[]> {
  const video = document.createElement('video');
  video.muted = true;
  video.playsInline = true;
  video.preload = 'auto';
  const frames: string[] = [];
  try {
    // Listening starts before the source is set, so the event can't be missed.
    const loaded = waitForEvent(video, 'loadeddata');
    video.src = uri;
    await loaded;
    const canvas = document.createElement('canvas');
    canvas.height = Math.min(height, video.videoHeight);
    // Keeps the proportions: 1080 × 1920 at height 1280 becomes 720 wide.
    canvas.width = Math.round((canvas.height * video.videoWidth) / video.videoHeight);
    for (const second of seconds) {
      const seeked = waitForEvent(video, 'seeked');
      video.currentTime = second;
      await seeked;
      canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height);
      const picture = await new Promise<Blob | null>((resolve) =>
        canvas.toBlob(resolve, 'image/jpeg', PHOTO_QUALITY),
      );
      if (picture) frames.push(URL.createObjectURL(picture));
    }
  } catch {
    // Return the frames extracted so far.
  } finally {
    // Removing the source and reloading makes the element release its media.
    video.removeAttribute('src');
    video.load();
  }
  return frames;
}
