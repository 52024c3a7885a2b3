import { PHOTO_QUALITY } from '../photo/photoSize';

const RETRY_DELAY_MS = 100;
const MAX_TRIES = 30;

/** Saves frames at these times as local image files. Returns fewer if the video can't be decoded. */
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
    // iOS: returns no frames until the video has been opened.
    for (let attempt = 1; !pictures.length && attempt < MAX_TRIES; attempt++) {
      await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
      pictures = await generateFrames();
    }
    for (const picture of pictures) {
      const frame = await ImageManipulator.manipulate(picture).renderAsync();
      frames.push((await frame.saveAsync({ format: SaveFormat.JPEG, compress: PHOTO_QUALITY })).uri);
    }
  } catch {
    // Return the frames extracted so far.
  } finally {
    player.release();
  }
  return frames;
}
