import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, GUTTER, RADIUS, ROW_GAP, useRoles } from '../../theme';
import { GlassView } from '../../ui/glass/GlassView';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface NightCardProps {
  /** What a screen reader calls it. */
  label: string;
  /** Of its border; without one it is quiet. */
  color?: string;
  children: ReactNode;
}

/** The frame of what somebody's nights come to. */
export function NightCard({ label, color, children }: NightCardProps) {
  return (
    <GlassView style={[styles.card, color ? { borderColor: alpha(color, 0.42) } : undefined]}>
      <View role="region" aria-label={label} style={styles.inside}>
        {children}
      </View>
    </GlassView>
  );
}

/** Its first line. */
export function CardTitle({
  icon,
  color,
  title,
  end,
}: {
  icon: string;
  color?: string;
  title: string;
  end?: ReactNode;
}) {
  const roles = useRoles();
  return (
    <View style={styles.title}>
      <Icon name={icon} size={18} color={color ? roles.ink(color) : 'primaryInk'} />
      <Text variant="heading" role="heading" style={styles.words}>
        {title}
      </Text>
      {end}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: RADIUS.card },
  inside: { gap: ROW_GAP, padding: GUTTER },
  title: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1, minWidth: 0 },
});
