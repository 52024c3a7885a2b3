import { type ReactNode, use, useEffect, useRef } from 'react';
import { type StyleProp, StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { GUTTER, useRoles } from '../theme';
import { PinnedPageContext } from './pinnedPage';

export interface StickyHeadProps {
  /** Stays below the page's bar while any of the part is in view. */
  head: ReactNode;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** A part of a page whose tabs stay in reach, however long it is. */
export function StickyHead({ head, children, style }: StickyHeadProps) {
  const { background } = useRoles();
  const page = use(PinnedPageContext);
  const part = useRef<ViewInstance>(null);
  /** Where the page has scrolled to when the part's top reaches the bar; unknown, it never does. */
  const from = useSharedValue(Number.MAX_SAFE_INTEGER);
  const height = useSharedValue(0);
  const headHeight = useSharedValue(0);
  const { at, travel = 0, content, watchers } = page ?? {};
  useEffect(() => {
    if (!content || !watchers) return;
    const measure = () => {
      if (!content.current) return;
      part.current?.measureLayout(content.current, (_x, y, _width, high) => {
        from.set(travel + y);
        height.set(high);
      });
    };
    measure();
    watchers.add(measure);
    return () => void watchers.delete(measure);
  }, [content, watchers, travel]);
  const stay = useAnimatedStyle(() => {
    const beyond = (at?.get() ?? 0) - from.get();
    return { transform: [{ translateY: Math.max(0, Math.min(beyond, height.get() - headHeight.get())) }] };
  }, [at]);
  return (
    <View ref={part} collapsable={false} style={style}>
      {head && (
        <Animated.View
          onLayout={({ nativeEvent }) => headHeight.set(nativeEvent.layout.height)}
          style={[styles.head, { backgroundColor: background }, stay]}
        >
          {head}
        </Animated.View>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Rows below it may reach the edges.
  head: { zIndex: 1, marginHorizontal: -GUTTER, paddingHorizontal: GUTTER },
});
