import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../Icon';
import { Text } from '../Text';

interface FieldGroupProps {
  label: string;
  /** Shows a check mark: the values were recognised in a pasted text. */
  valid?: boolean;
  /** Content at the right end of the label's line. */
  end?: ReactNode;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** A group of controls with a common label. */
export function FieldGroup({ label, valid, end, children, style }: FieldGroupProps) {
  const colors = useColors();
  return (
    <View style={[styles.group, style]}>
      <View style={styles.top}>
        <View style={styles.label}>
          <Text variant="over" style={styles.words}>
            {label}
          </Text>
          {valid && <Icon name="check-circle" size={14} color={colors.ink(colors.success)} />}
        </View>
        {end}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: SPACING.sm },
  top: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  label: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  words: { flexShrink: 1 },
});
