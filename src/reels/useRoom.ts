import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useWindow } from '../ui/useWindow';

/** The air above and below a stage, and beside it the column of actions. */
const AIR = 20;
/** In a lower room, as on a phone that lies on its side, the actions would not fit beside a stage. */
const LOWEST_STAGE = 440;

/**
 * The room that the screen has, which is less than the window. A phone's is filled; in a wide one the reel stands on a
 * stage in a phone's shape. `isHeld`: something lies over it, and a keyboard may take room for that.
 */
export function useRoom(isHeld: boolean) {
  const window = useWindow();
  const [room, setRoom] = useState<{ width: number; height: number } | null>(null);
  const { width, height } = room ?? window;
  const isStage = width > 0.7 * height && height >= LOWEST_STAGE;
  const stageHeight = height - 2 * AIR;
  return {
    isStage,
    size: isStage ? { width: Math.round((stageHeight * 9) / 16), height: stageHeight } : { width, height },
    measure({ nativeEvent: { layout } }: LayoutChangeEvent) {
      if (!isHeld && layout.height > 0) setRoom({ width: layout.width, height: layout.height });
    },
  };
}
