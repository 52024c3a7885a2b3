import { useEffect, useState } from 'react';
import type { PickedMedia } from '../../device/files/pickMedia';
import { videoFrames } from '../../device/video/videoFrames';
import { isVideo } from './form';

const FRAMES = 8;
const HEIGHT = 120;

/** What a video shows from its beginning to its end. */
export function useFrames(file: PickedMedia, seconds: number) {
  const [frames, setFrames] = useState<string[]>([]);
  const { uri } = file;
  const isFilm = isVideo(file);
  useEffect(() => {
    if (!isFilm || !seconds) return;
    let isOpen = true;
    const places = Array.from({ length: FRAMES }, (_, at) => (at * seconds) / FRAMES);
    void videoFrames(uri, places, HEIGHT).then((found) => isOpen && setFrames(found));
    return () => {
      isOpen = false;
    };
  }, [uri, isFilm, seconds]);
  return frames;
}
