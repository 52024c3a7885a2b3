/*
 * Renders a row with a round tick, a title and an optional caption and icon, all of it one
 * pressable checkbox. It keeps no state of its own: a press reports the opposite of `value`, and
 * the tick changes once the owner passes that value back.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, useColors } from '../../theme';
import { descriptionProps } from '../descriptionProps';
import { Icon } from '../Icon';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';

interface CheckboxRowProps {
  title: string;
  /**
   * Shown below the title and also passed to `descriptionProps` for the pressable. An empty
   * caption adds no line.
   */
  caption?: string;
  icon?: string;
  value: boolean;
  /**
   * Receives the new state, not the current one: pressing a ticked row passes false.
   */
  onChange: (on: boolean) => void;
}

export function CheckboxRow({ title, caption, icon, value, onChange }: CheckboxRowProps) {
  const colors = useColors();
  return (
    <PressableScale
      accessibilityRole="checkbox"
      accessibilityLabel={title}
      {...descriptionProps(caption)}
      accessibilityState={{ checked: value }}
      haptic="select"
      scaleTo={0.98}
      onPress={() => onChange(!value)}
      style={styles.row}
    >
      <View
        style={[
          styles.tick,
          { borderColor: value ? colors.primary : colors.muted },
          value && { backgroundColor: colors.primary },
        ]}
      >
        {value && <Icon name="check" size={16} color="onPrimary" />}
      </View>
      <View style={styles.text}>
        <Text variant="row">{title}</Text>
        {!!caption && <Text variant="caption">{caption}</Text>}
      </View>
      {icon && <Icon name={icon} size={18} color={value ? 'primaryInk' : 'muted'} />}
    </PressableScale>
  );
}

/**
 * The zero minimum width lets a long title wrap instead of pushing the icon out of the row.
 */
const styles = StyleSheet.create({
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  tick: {
    width: 26,
    height: 26,
    borderRadius: 13,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1, minWidth: 0 },
});
