/*
 * Puts a fixed column and a ScrollView side by side, so that only the children move.
 */
import type { ReactNode } from 'react';
import { ScrollView, type ScrollViewProps, StyleSheet, View } from 'react-native';
import { GUTTER, SPACING } from '../theme';

export type AsideScrollProps = Pick<
  ScrollViewProps,
  'refreshControl' | 'keyboardShouldPersistTaps' | 'onScroll' | 'scrollEventThrottle'
> & {
  /** Stays in sight at the left. */
  aside: ReactNode;
  /** Below what scrolls. */
  end: number;
  children: ReactNode;
};

/** A page that scrolls beside something that doesn't. */
export function AsideScroll({ aside, end, children, ...rest }: AsideScrollProps) {
  // `rest` comes first, so it can't replace the style and padding set here.
  return (
    <View style={styles.row}>
      {aside}
      <ScrollView
        {...rest}
        style={styles.fill}
        contentContainerStyle={{ paddingTop: SPACING.lg, paddingBottom: end }}
      >
        {children}
      </ScrollView>
    </View>
  );
}

/**
 * The row has no bottom padding, so the content scrolls right to the lower edge. The space after
 * the last child comes from `end`, inside the scrolled content.
 */
const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', padding: SPACING.lg, paddingBottom: 0, gap: GUTTER },
  fill: { flex: 1 },
});
