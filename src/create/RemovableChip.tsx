import { StyleSheet } from 'react-native';
import { alpha, useColors } from '../theme';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';

interface RemovableChipProps {
  label: string;
  /** Name of a Material icon. */
  icon?: string;
  color?: string;
  onRemove: () => void;
}

/** Selected item that is removed by a tap. */
export function RemovableChip({ label, icon, color, onRemove }: RemovableChipProps) {
  const colors = useColors();
  const chipColor = color ?? colors.primary;
  const ink = colors.softInk(chipColor);
  return (
    <PressableScale
      accessibilityLabel={`Remove ${label}`}
      haptic="select"
      hitSlop={5}
      onPress={onRemove}
      style={[styles.chip, { backgroundColor: colors.soft(chipColor), borderColor: alpha(chipColor, 0.4) }]}
    >
      {icon && <Icon material name={icon} size={16} color={ink} />}
      <Text variant="label" color={ink} numberOfLines={1}>
        {label}
      </Text>
      <Icon name="x" size={14} color={ink} />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  chip: {
    minHeight: 34,
    borderRadius: 17,
    borderWidth: 1,
    paddingHorizontal: 12,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
  },
});
