import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Category } from '../data/events/feeds/categoryVocabulary';
import { RADIUS, SPACING, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

interface CategoryCellProps {
  category: Category;
  selected: boolean;
  onToggle: (key: string) => void;
}

/** Memoized: the picker shows hundreds of cells. */
export const CategoryCell = memo(function CategoryCell({ category, selected, onToggle }: CategoryCellProps) {
  const colors = useColors();
  const { key, label, color, icon } = category;
  const ink = selected ? colors.softInk(color) : colors.ink(color);
  return (
    <PressableScale
      accessibilityRole="checkbox"
      accessibilityLabel={label}
      accessibilityState={{ checked: selected }}
      haptic="select"
      onPress={() => onToggle(key)}
      style={[
        styles.cell,
        {
          backgroundColor: selected ? colors.soft(color) : colors.fill,
          borderColor: selected ? color : 'transparent',
        },
      ]}
    >
      <Icon material name={icon || 'tag'} size={22} color={ink} />
      <Text variant="label" color={selected ? ink : 'text'} center numberOfLines={2} style={styles.label}>
        {label}
      </Text>
      {selected && (
        <View style={[styles.badge, { backgroundColor: color }]}>
          <Icon name="check" size={11} color={colors.on(color)} />
        </View>
      )}
    </PressableScale>
  );
});

const styles = StyleSheet.create({
  cell: {
    flex: 1,
    minHeight: 80,
    margin: SPACING.xs,
    borderRadius: RADIUS.input,
    borderWidth: 1.5,
    padding: SPACING.sm,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
  },
  label: { letterSpacing: 0 },
  badge: {
    position: 'absolute',
    top: 5,
    right: 5,
    width: 18,
    height: 18,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
