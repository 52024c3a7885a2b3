import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useWindow } from '../ui/useWindow';

/** The air above and below a stage, and beside it the column of actions. */
const STAGE_MARGIN = 20;
/** In a lower room, as on a phone that lies on its side, the actions would not fit beside a stage. */
const MIN_STAGE_HEIGHT = 440;

/**
 * The room that the screen has, which is less than the window. A phone's is filled; in a wide one the reel stands on a
 * stage in a phone's shape. `isHeld`: something lies over it, and a keyboard may take room for that.
 */
export function useReelStage(isSizeFrozen: boolean) {
  const window = useWindow();
  const [measuredSize, setMeasuredSize] = useState<{ width: number; height: number } | null>(null);
  const { width, height } = measuredSize ?? window;
  const isStage = width > 0.7 * height && height >= MIN_STAGE_HEIGHT;
  const stageHeight = height - 2 * STAGE_MARGIN;
  return {
    isStage,
    size: isStage ? { width: Math.round((stageHeight * 9) / 16), height: stageHeight } : { width, height },
    measure({ nativeEvent: { layout } }: LayoutChangeEvent) {
      if (!isSizeFrozen && layout.height > 0) setMeasuredSize({ width: layout.width, height: layout.height });
    },
  };
}
