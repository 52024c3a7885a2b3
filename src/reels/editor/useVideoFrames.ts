import { useEffect, useState } from 'react';
import type { PickedMedia } from '../../device/files/pickMedia';
import { extractVideoFrames } from '../../device/video/videoFrames';
import { isVideo } from './reelForm';

const FRAME_COUNT = 8;
const FRAME_HEIGHT = 120;

/** Returns evenly spaced frames of a video. */
export function useVideoFrames(file: PickedMedia, seconds: number) {
  const [frames, setFrames] = useState<string[]>([]);
  const { uri } = file;
  const isVideoFile = isVideo(file);
  useEffect(() => {
    if (!isVideoFile || !seconds) return;
    let isOpen = true;
    const timestamps = Array.from({ length: FRAME_COUNT }, (_, index) => (index * seconds) / FRAME_COUNT);
    void extractVideoFrames(uri, timestamps, FRAME_HEIGHT).then(
      (newFrames) => isOpen && setFrames(newFrames),
    );
    return () => {
      isOpen = false;
    };
  }, [uri, isVideoFile, seconds]);
  return frames;
}
