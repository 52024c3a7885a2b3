import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';

interface Given {
  icon?: string;
  label: string;
  onPress: () => void;
  children: ReactNode;
}

/** One line of a card that leads somewhere. */
export function FactRow({ icon, label, onPress, children }: Given) {
  return (
    <PressableScale
      accessibilityLabel={label}
      scaleTo={0.98}
      hitSlop={{ top: 12, bottom: 12 }}
      onPress={onPress}
      style={styles.row}
    >
      {icon && <Icon name={icon} size={17} color="muted" />}
      {children}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, minHeight: 20, borderRadius: 8 },
});
