import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { RADIUS, useColors } from '../../theme';
import { Icon } from '../Icon';
import { IconButton } from '../IconButton';
import { PressableScale } from '../PressableScale';
import { Text } from '../Text';

interface PickerButtonProps {
  icon?: string;
  /** The selected value, or a prompt to choose one. */
  text: string;
  /** Screen reader label. */
  label: string;
  isSet: boolean;
  onPress: () => void;
  /** Shows a clear button while a value is selected. */
  onClear?: () => void;
  /** Marks the field as invalid. */
  hasError?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A button that looks like a field and opens a picker. */
export function PickerButton({
  icon,
  text,
  label,
  isSet,
  onPress,
  onClear,
  hasError,
  style,
}: PickerButtonProps) {
  const colors = useColors();
  const ink = isSet ? 'primaryInk' : 'muted';
  return (
    <View style={style}>
      <PressableScale
        accessibilityLabel={`${label}: ${text}`}
        onPress={onPress}
        style={[
          styles.button,
          {
            backgroundColor: isSet ? colors.tint : colors.fill,
            borderColor: hasError ? colors.danger : isSet ? colors.tintLine : colors.line,
          },
          hasError && styles.invalid,
          !!onClear && isSet && styles.withClear,
        ]}
      >
        {icon && <Icon name={icon} size={16} color={ink} />}
        <Text variant="caption" color={ink} numberOfLines={1} style={styles.text}>
          {text}
        </Text>
      </PressableScale>
      {!!onClear && isSet && (
        <IconButton
          kind="plain"
          icon="x"
          iconSize={16}
          label={`Clear ${label}`}
          color={colors.primaryInk}
          onPress={onClear}
          style={styles.clear}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  button: {
    minHeight: 48,
    borderRadius: RADIUS.input,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: 12,
  },
  // The padding shrinks by the border's extra width, so that the layout doesn't shift.
  invalid: { borderWidth: 1.5, paddingHorizontal: 11.5 },
  withClear: { paddingRight: 44 },
  text: { flexShrink: 1, fontWeight: '600' },
  clear: { position: 'absolute', right: 2, top: 2 },
});
