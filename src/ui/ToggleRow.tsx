/*
 * Combines a title, an optional caption and a drawn switch into one pressable control. A press
 * only reports the opposite of `value`; the switch moves once the caller passes the new value
 * back.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { ROW_GAP } from '../theme';
import { descriptionProps } from './descriptionProps';
import { Icon } from './Icon';
import { PressableScale } from './PressableScale';
import { Switch } from './Switch';
import { Text } from './Text';

/**
 * An empty `caption` counts as none: no second line is rendered and the row keeps its lower
 * minimum height of 48 instead of 56.
 */
export type ToggleRowProps = {
  title: string;
  caption?: string;
  icon?: string;
  material?: boolean;
  value: boolean;
  onChange: (on: boolean) => void;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** A switch whose whole row can be pressed. */
export function ToggleRow({
  title,
  caption,
  icon,
  material,
  value,
  onChange,
  disabled,
  style,
}: ToggleRowProps) {
  // In browsers `descriptionProps` supplies a `ref`, so another `ref` on this element would
  // replace it or be replaced, depending on the order.
  return (
    <PressableScale
      accessibilityRole="switch"
      accessibilityLabel={title}
      {...descriptionProps(caption)}
      accessibilityState={{ checked: value, disabled }}
      disabled={disabled}
      haptic="select"
      scaleTo={0.98}
      onPress={() => onChange(!value)}
      style={[styles.row, caption ? styles.two : undefined, style]}
    >
      {icon && <Icon name={icon} material={material} size={18} color="muted" />}
      <View style={styles.text}>
        <Text variant="row" color={disabled ? 'muted' : 'text'} style={styles.title}>
          {title}
        </Text>
        {!!caption && <Text variant="caption">{caption}</Text>}
      </View>
      <Switch value={value} />
    </PressableScale>
  );
}

/**
 * `flex: 1` and `minWidth: 0` let long text wrap, so it doesn't push the switch out of the row.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: 6,
    borderRadius: 8,
  },
  two: { minHeight: 56 },
  text: { flex: 1, minWidth: 0 },
  title: { fontWeight: '600' },
});
