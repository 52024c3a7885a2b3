/*
 * Lays out a section's heading in one row, with an optional count beside the title and an optional
 * button at the far end.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SPACING } from '../theme';
import { Button } from './Button';
import { Text } from './Text';

export type SectionHeaderProps = {
  title: string;
  count?: number | string;
  action?: { label: string; onPress: () => void };
  style?: StyleProp<ViewStyle>;
};

export function SectionHeader({ title, count, action, style }: SectionHeaderProps) {
  // A count of 0 is still shown, which a plain truthiness check would prevent. The button's spoken
  // label includes the title, so that equal buttons of several sections can be told apart.
  return (
    <View style={[styles.row, style]}>
      <Text variant="heading" numberOfLines={2} style={styles.title}>
        {title}
      </Text>
      {count !== undefined && count !== '' && (
        <Text variant="row" color="muted" numberOfLines={1} style={styles.count}>
          · {count}
        </Text>
      )}
      <View style={styles.space} />
      {action && (
        <Button
          label={action.label}
          accessibilityLabel={`${action.label}, ${title}`}
          kind="ghost"
          onPress={action.onPress}
          style={styles.action}
        />
      )}
    </View>
  );
}

/**
 * A long title gives way while the count keeps its width; the empty `space` view pushes the button
 * to the end.
 */
const styles = StyleSheet.create({
  row: { minHeight: 36, marginTop: 12, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { flexShrink: 1 },
  count: { fontWeight: '600', flexShrink: 0 },
  space: { flex: 1 },
  action: { marginVertical: -4, marginRight: -4 },
});
