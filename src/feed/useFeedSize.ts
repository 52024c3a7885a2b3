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
  const window = useWindow();
  const { top } = useSafeAreaInsets();
  const [measured, setMeasured] = useState<{ width: number; height: number } | null>(null);
  const feedSize = measured ?? {
    width: window.width - (window.wide ? SIDEBAR_WIDTH : 0),
    height: window.height - (window.wide ? 0 : tabBarHeight(0)),
  };
  return {
    room: feedSize,
    space: feedColumnLayoutOf(feedSize, top),
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
      const { width, height } = layout;
      if (!width || !height || (width === measured?.width && height === measured.height)) return;
      if (isAtTop || width !== measured?.width) setMeasured({ width, height });
    },
  };
}
