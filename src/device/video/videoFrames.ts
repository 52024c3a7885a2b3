import { QUALITY } from '../photo/photoSize';

const SOON_MS = 100;
const TRIES = 30;

/** Pictures out of a video at these seconds, as files on this device; fewer where it can't be looked into. */
export async function videoFrames(uri: string, seconds: number[], height: number): Promise<string[]> {
  const [{ createVideoPlayer }, { ImageManipulator, SaveFormat }] = await Promise.all([
    import('expo-video'),
    import('expo-image-manipulator'),
  ]);
  const player = createVideoPlayer(uri);
  const frames: string[] = [];
  try {
    const look = () => player.generateThumbnailsAsync(seconds, { maxHeight: height });
    let pictures = await look();
    // An iPhone opens the video meanwhile, and finds none in it before.
    for (let tries = 1; !pictures.length && tries < TRIES; tries++) {
      await new Promise((resolve) => setTimeout(resolve, SOON_MS));
      pictures = await look();
    }
    for (const picture of pictures) {
      const drawn = await ImageManipulator.manipulate(picture).renderAsync();
      frames.push((await drawn.saveAsync({ format: SaveFormat.JPEG, compress: QUALITY })).uri);
    }
  } catch {
    // Those that are there are shown.
  } finally {
    player.release();
  }
  return frames;
}
