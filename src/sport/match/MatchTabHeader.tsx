/*
 * Lays out a heading with an optional count on the left and the caller's actions on the right, for
 * use at the top of a tab.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';

/** Header of a tab with title, count and actions. */
export const MatchTabHeader = ({
  title,
  count,
  children,
}: {
  title: string;
  /**
   * Leave it undefined while the number is unknown: no brackets are shown then, whereas 0 is shown
   * as (0).
   */
  count?: number;
  children?: ReactNode;
}) => (
  <View style={styles.head}>
    <Text variant="row" role="heading" style={styles.title}>
      {title}
      {count !== undefined && <Text variant="row" color="muted" style={styles.count}>{` (${count})`}</Text>}
    </Text>
    {children}
  </View>
);

const styles = StyleSheet.create({
  head: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACING.sm,
    paddingVertical: SPACING.sm,
  },
  title: { flexShrink: 1, fontWeight: '800' },
  count: { fontWeight: '500' },
});
