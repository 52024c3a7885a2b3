import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useWindow } from '../ui/useWindow';

/** Margin above and below the reel in wide layouts. */
const STAGE_MARGIN = 20;
/** Lower screens, such as landscape phones, have no room for actions beside the reel. */
const MIN_STAGE_HEIGHT = 440;

/**
 * Measures the screen, which is smaller than the window. Phones fill it; wide layouts show the reel in phone
 * format. `isSizeFrozen` ignores changes while a sheet is open, as the keyboard may shrink the screen.
 */
export function useReelStage(isSizeFrozen: boolean) {
  const windowSize = useWindow();
  const [measuredSize, setMeasuredSize] = useState<{ width: number; height: number } | null>(null);
  const { width, height } = measuredSize ?? windowSize;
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
