/*
 * Makes the aside part of the scrolled content and holds it in place with sticky positioning, so a
 * wheel over either column moves the page.
 */
import { ScrollView, StyleSheet, View, type ViewStyle } from 'react-native';
import { GUTTER, SPACING } from '../theme';
import type { AsideScrollProps } from './AsideScroll';

/** A page that scrolls beside something that doesn't. It scrolls wherever the pointer is. */
export function AsideScroll({ aside, end, children, ...rest }: AsideScrollProps) {
  return (
    <ScrollView {...rest} style={styles.fill} contentContainerStyle={styles.row}>
      <View style={styles.aside}>{aside}</View>
      <View style={[styles.text, { paddingBottom: end }]}>{children}</View>
    </ScrollView>
  );
}

/**
 * `flex-start` keeps the aside at its own height; stretched to the full row, it would have no room
 * to stick. Its margin equals its `top`, so it doesn't shift before it sticks.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  row: { flexDirection: 'row', alignItems: 'flex-start', paddingHorizontal: SPACING.lg, gap: GUTTER },
  aside: { position: 'sticky' as ViewStyle['position'], top: SPACING.lg, marginTop: SPACING.lg },
  text: { flex: 1, minWidth: 0, paddingTop: 2 * SPACING.lg },
});
