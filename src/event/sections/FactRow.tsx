import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface FactRowProps {
  icon: string;
  title: string;
  /** Shown below the title. */
  children?: ReactNode;
  /** Icon at the right that indicates the action. */
  endIcon?: string;
  label?: string;
  onPress?: () => void;
}

/** Shows an important fact as a row with icon, title and details. */
export function FactRow({ icon, title, children, endIcon, label, onPress }: FactRowProps) {
  const colors = useColors();
  const content = (
    <>
      <View style={[styles.disc, { backgroundColor: colors.tint }]}>
        <Icon name={icon} size={18} color="primaryInk" />
      </View>
      <View style={styles.text}>
        <Text variant="row">{title}</Text>
        {children}
      </View>
      {endIcon && onPress && (
        <View style={[styles.end, { backgroundColor: colors.fill }]}>
          <Icon name={endIcon} size={18} color="text" />
        </View>
      )}
    </>
  );
  if (!onPress) return <View style={styles.row}>{content}</View>;
  return (
    <PressableScale accessibilityLabel={label ?? title} scaleTo={0.98} onPress={onPress} style={styles.row}>
      {content}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: 14,
    paddingVertical: SPACING.xs,
  },
  disc: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0 },
  end: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
});
