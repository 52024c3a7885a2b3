import { use, useEffect, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import { closestScroller } from '../core/closestScroller.web';
import { GUTTER, useColors } from '../theme';
import { CollapsingHeaderContext } from './collapsingHeader';
import type { StickyHeaderProps } from './StickyHeader';

/** A part of a page whose tabs stay in reach, however long it is. The browser itself keeps them there. */
export function StickyHeader({ head, children, style }: StickyHeaderProps) {
  const { background } = useColors();
  const top = use(CollapsingHeaderContext)?.barHeight ?? 0;
  const view = useRef<ViewInstance>(null);
  const [isStuck, setStuck] = useState(false);
  // One point above its place is out of sight: so it has stopped there.
  useEffect(() => {
    const box = view.current as unknown as HTMLElement | null;
    if (!box) return;
    const watcher = new IntersectionObserver(
      ([{ boundingClientRect, rootBounds }]) =>
        setStuck(!!rootBounds && boundingClientRect.top < rootBounds.top),
      // All below counts as in view: a jump from the lower edge to the top changes something then.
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
  // Rows below it may reach the edges.
  head: {
    position: 'sticky',
    zIndex: 1,
    marginHorizontal: -GUTTER,
    paddingHorizontal: GUTTER,
  } as unknown as ViewStyle,
});
