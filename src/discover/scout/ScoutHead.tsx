import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { GUTTER, ROW_GAP, SPACING } from '../../theme';
import { Text } from '../../ui/Text';

interface Props {
  /** How many there are, and where. */
  line: readonly string[];
  /** What stands before the title. */
  start?: ReactNode;
  actions: ReactNode;
}

export function ScoutHead({ line: [count, words], start, actions }: Props) {
  return (
    <View style={styles.row}>
      {start}
      <View style={styles.text}>
        <Text variant="title" numberOfLines={1}>
          THE SCOUT
        </Text>
        <Text variant="caption" numberOfLines={1} role="status">
          {!!count && (
            <Text variant="caption" color="text" style={styles.count}>
              {count}{' '}
            </Text>
          )}
          {words}
        </Text>
      </View>
      {actions}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: GUTTER,
  },
  text: { flex: 1, minWidth: 0, paddingRight: ROW_GAP },
  count: { fontWeight: '800' },
});
