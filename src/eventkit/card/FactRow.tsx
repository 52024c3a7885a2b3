import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { ROW_GAP, SPACING } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';

interface FactRowProps {
  icon?: string;
  label: string;
  /** Another one stands right above it. */
  follows?: boolean;
  onPress: () => void;
  children: ReactNode;
}

/** One line of a card that leads somewhere. */
export function FactRow({ icon, label, follows, onPress, children }: FactRowProps) {
  return (
    <PressableScale
      accessibilityLabel={label}
      scaleTo={0.98}
      onPress={onPress}
      style={[styles.row, follows && styles.below]}
    >
      {icon && <Icon name={icon} size={17} color="muted" />}
      {children}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    minHeight: 44,
    // The air around it belongs to its touch area.
    marginVertical: -ROW_GAP,
    borderRadius: 8,
  },
  // Two share no air.
  below: { marginTop: 0 },
});
