import { useState } from 'react';
import type { LayoutChangeEvent } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { tabBarHeight } from '../shell/tabBarHeight';
import { useWindow } from '../ui/useWindow';
import { feedColumnLayoutOf } from './feedColumnLayout';

const SIDEBAR_WIDTH = 220;

/**
 * Returns the size available to the feed. After scrolling, only changes of the width are applied, so that
 * cards keep their height.
 */
export function useFeedSize(isAtTop: boolean) {
  const windowSize = useWindow();
  const { top } = useSafeAreaInsets();
  const [measuredSize, setMeasuredSize] = useState<{ width: number; height: number } | null>(null);
  const feedSize = measuredSize ?? {
    width: windowSize.width - (windowSize.isWide ? SIDEBAR_WIDTH : 0),
    height: windowSize.height - (windowSize.isWide ? 0 : tabBarHeight(0)),
  };
  return {
    feedSize,
    space: feedColumnLayoutOf(feedSize, top),
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
      const { width, height } = layout;
      if (!width || !height || (width === measuredSize?.width && height === measuredSize.height)) return;
      if (isAtTop || width !== measuredSize?.width) setMeasuredSize({ width, height });
    },
  };
}
