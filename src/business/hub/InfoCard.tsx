import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface InfoCardProps {
  icon: string;
  title: string;
  text: string;
  color?: string;
  /** The whole card opens something. */
  onPress?: () => void;
  /** A button of its own. */
  end?: ReactNode;
}

/** A sign, a title and a few words: a way on, or what there is to know. */
export function InfoCard({ icon, title, text, color, onPress, end }: InfoCardProps) {
  const roles = useRoles();
  const inside = (
    <>
      <View style={[styles.sign, { backgroundColor: color ? roles.soft(color) : roles.tint }]}>
        <Icon name={icon} size={20} color={color ? roles.softInk(color) : 'primaryInk'} />
      </View>
      <View style={styles.words}>
        <Text variant="row">{title}</Text>
        <Text variant="caption">{text}</Text>
      </View>
      {end}
      {onPress && <Icon name="chevron-right" size={17} color="muted" />}
    </>
  );
  const look = [styles.card, { backgroundColor: roles.fill }];
  if (!onPress) return <View style={look}>{inside}</View>;
  return (
    <PressableScale accessibilityLabel={`${title}, ${text}`} scaleTo={0.98} onPress={onPress} style={look}>
      {inside}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  sign: {
    width: 44,
    height: 44,
    borderRadius: RADIUS.input,
    alignItems: 'center',
    justifyContent: 'center',
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
});
