import { PHOTO_QUALITY } from '../photo/photoSize';

const RETRY_DELAY_MS = 100;
const MAX_TRIES = 30;

/** Pictures out of a video at these seconds, as files on this device; fewer where it can't be looked into. */
export async function extractVideoFrames(uri: string, seconds: number[], height: number): Promise<string[]> {
  const [{ createVideoPlayer }, { ImageManipulator, SaveFormat }] = await Promise.all([
    import('expo-video'),
    import('expo-image-manipulator'),
  ]);
  const player = createVideoPlayer(uri);
  const frames: string[] = [];
  try {
    const generateFrames = () => player.generateThumbnailsAsync(seconds, { maxHeight: height });
    let pictures = await generateFrames();
    // An iPhone opens the video meanwhile, and finds none in it before.
    for (let tries = 1; !pictures.length && tries < MAX_TRIES; tries++) {
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
      pictures = await generateFrames();
    }
    for (const picture of pictures) {
      const frame = await ImageManipulator.manipulate(picture).renderAsync();
      frames.push((await frame.saveAsync({ format: SaveFormat.JPEG, compress: PHOTO_QUALITY })).uri);
    }
  } catch {
    // Those that are there are shown.
  } finally {
    player.release();
  }
  return frames;
}
