import { useRef } from 'react';
import { ScrollView, StyleSheet, View, type ViewStyle } from 'react-native';
import type { PinnedScrollProps } from './PinnedScroll';
import { PinnedPageContext } from './pinnedPage';

const NOBODY = new Set<() => void>();

/** A page whose head becomes its bar. The browser itself keeps it there. */
export function PinnedScroll({ head, travel, foot, onPinned, children, ...rest }: PinnedScrollProps) {
  const wasPinned = useRef(false);
  const content = useRef<View>(null);
  return (
    <ScrollView
      {...rest}
      style={styles.page}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        const isPinned = nativeEvent.contentOffset.y >= travel;
        if (isPinned !== wasPinned.current) onPinned(isPinned);
        wasPinned.current = isPinned;
      }}
    >
      <View style={[styles.head, { top: -travel }]}>{head}</View>
      <PinnedPageContext value={{ travel, foot, content, watchers: NOBODY }}>{children}</PinnedPageContext>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  head: { position: 'sticky', zIndex: 1 } as unknown as ViewStyle,
});
