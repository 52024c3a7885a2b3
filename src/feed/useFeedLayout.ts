import { useEffect, useRef, useState } from 'react';
import { storage } from '../core/store/storage';
import { haptics } from '../device/haptics';

export const FEED_LAYOUT_KEY = '@zuzez_feed_layout';

export type FeedLayout = 'list' | 'grid';

/** Returns the layout (list or grid) that is saved on this device. */
export function useFeedLayout() {
  const [layout, setLayout] = useState<FeedLayout>('list');
  const hasUserChosen = useRef(false);
  useEffect(() => {
    void storage.get(FEED_LAYOUT_KEY).then((savedLayout) => {
      if (!hasUserChosen.current && savedLayout === 'grid') setLayout('grid');
    });
  }, []);
  return {
    layout,
    toggle() {
      const next = layout === 'grid' ? 'list' : 'grid';
      hasUserChosen.current = true;
      setLayout(next);
      void storage.set(FEED_LAYOUT_KEY, next);
      haptics.light();
    },
  };
}
