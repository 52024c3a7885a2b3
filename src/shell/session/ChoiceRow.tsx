import { StyleSheet } from 'react-native';
import { ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

/** A radio button or a checkbox. */
export function ChoiceRow({
  label,
  selected,
  isCheckbox,
  onPress,
}: {
  label: string;
  selected: boolean;
  isCheckbox?: boolean;
  onPress: () => void;
}) {
  const colors = useColors();
  const icon = isCheckbox
    ? selected
      ? 'checkbox-marked'
      : 'checkbox-blank-outline'
    : selected
      ? 'radiobox-marked'
      : 'radiobox-blank';
  return (
    <PressableScale
      accessibilityRole={isCheckbox ? 'checkbox' : 'radio'}
      accessibilityLabel={label}
      accessibilityState={{ checked: selected }}
      haptic="select"
      scaleTo={0.98}
      onPress={onPress}
      style={styles.row}
    >
      <Icon material name={icon} size={20} color={selected ? colors.primaryInk : colors.muted} />
      <Text variant="cardBody" style={styles.label}>
        {label}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  label: { flex: 1 },
});
