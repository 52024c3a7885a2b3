import { use, useEffect, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import { closestScroller } from '../core/closestScroller.web';
import { GUTTER, useColors } from '../theme';
import { CollapsingHeaderContext } from './collapsingHeader';
import type { StickyHeaderProps } from './StickyHeader';

/** A page section with a sticky header, such as its tabs. Uses `position: sticky`. */
export function StickyHeader({ head, children, style }: StickyHeaderProps) {
  const { background } = useColors();
  const top = use(CollapsingHeaderContext)?.barHeight ?? 0;
  const view = useRef<ViewInstance>(null);
  const [isStuck, setStuck] = useState(false);
  // The header is stuck when its first pixel is above the observed area.
  useEffect(() => {
    const box = view.current as unknown as HTMLElement | null;
    if (!box) return;
    const watcher = new IntersectionObserver(
      ([{ boundingClientRect, rootBounds }]) =>
        setStuck(!!rootBounds && boundingClientRect.top < rootBounds.top),
      // The huge bottom margin counts everything below as visible, so that a jump from the bottom to the top
      // triggers the observer.
      { root: closestScroller(box), rootMargin: `${-top - 1}px 0px 99999px 0px`, threshold: [0, 1] },
    );
    watcher.observe(box);
    return () => watcher.disconnect();
  }, [top, !!head]);
  return (
    <View style={style}>
      {head && (
        <View ref={view} style={[styles.head, { top }, isStuck && { backgroundColor: background }]}>
          {head}
        </View>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Extends over the page's padding, since the rows below may reach the edges.
  head: {
    position: 'sticky',
    zIndex: 1,
    marginHorizontal: -GUTTER,
    paddingHorizontal: GUTTER,
  } as unknown as ViewStyle,
});
