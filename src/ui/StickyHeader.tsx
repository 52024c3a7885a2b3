import { type ReactNode, use, useEffect, useRef } from 'react';
import { type StyleProp, StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { GUTTER, useColors } from '../theme';
import { CollapsingHeaderContext } from './collapsingHeader';

export interface StickyHeaderProps {
  /** Sticks below the page's bar while the section is in view. */
  head: ReactNode;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** A page section with a sticky header, such as its tabs. */
export function StickyHeader({ head, children, style }: StickyHeaderProps) {
  const { background } = useColors();
  const page = use(CollapsingHeaderContext);
  const section = useRef<ViewInstance>(null);
  /** Scroll offset at which the section reaches the bar. Starts at a value that is never reached. */
  const stickyFrom = useSharedValue(Number.MAX_SAFE_INTEGER);
  const height = useSharedValue(0);
  const headHeight = useSharedValue(0);
  const { scrollY, collapseDistance = 0, content, layoutListeners } = page ?? {};
  useEffect(() => {
    if (!content || !layoutListeners) return;
    const measure = () => {
      if (!content.current) return;
      section.current?.measureLayout(content.current, (_x, y, _width, high) => {
        stickyFrom.set(collapseDistance + y);
        height.set(high);
      });
    };
    measure();
    layoutListeners.add(measure);
    return () => void layoutListeners.delete(measure);
  }, [content, layoutListeners, collapseDistance]);
  const stickyStyle = useAnimatedStyle(() => {
    const beyond = (scrollY?.get() ?? 0) - stickyFrom.get();
    return { transform: [{ translateY: Math.max(0, Math.min(beyond, height.get() - headHeight.get())) }] };
  }, [scrollY]);
  return (
    <View ref={section} collapsable={false} style={style}>
      {head && (
        <Animated.View
          onLayout={({ nativeEvent }) => headHeight.set(nativeEvent.layout.height)}
          style={[styles.head, { backgroundColor: background }, stickyStyle]}
        >
          {head}
        </Animated.View>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Extends over the page's padding, since the rows below may reach the edges.
  head: { zIndex: 1, marginHorizontal: -GUTTER, paddingHorizontal: GUTTER },
});
