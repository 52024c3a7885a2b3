import { StyleSheet } from 'react-native';
import { ROW_GAP, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

/** One of several answers; with `many` it is ticked by itself. */
export function ChoiceRow({
  label,
  chosen,
  many,
  onPress,
}: {
  label: string;
  chosen: boolean;
  many?: boolean;
  onPress: () => void;
}) {
  const roles = useRoles();
  const icon = many
    ? chosen
      ? 'checkbox-marked'
      : 'checkbox-blank-outline'
    : chosen
      ? 'radiobox-marked'
      : 'radiobox-blank';
  return (
    <PressableScale
      accessibilityRole={many ? 'checkbox' : 'radio'}
      accessibilityLabel={label}
      accessibilityState={{ checked: chosen }}
      haptic="select"
      scaleTo={0.98}
      onPress={onPress}
      style={styles.row}
    >
      <Icon material name={icon} size={20} color={chosen ? roles.primaryInk : roles.muted} />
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
