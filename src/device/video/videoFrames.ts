import { QUALITY } from '../photoSize';

/** Pictures out of a video at these seconds, as files on this device; fewer where it can't be looked into. */
export async function videoFrames(uri: string, seconds: number[], height: number): Promise<string[]> {
  const [{ createVideoPlayer }, { ImageManipulator, SaveFormat }] = await Promise.all([
    import('expo-video'),
    import('expo-image-manipulator'),
  ]);
  const player = createVideoPlayer(null);
  const frames: string[] = [];
  try {
    await player.replaceAsync(uri);
    for (const picture of await player.generateThumbnailsAsync(seconds, { maxHeight: height })) {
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
