import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, GUTTER, RADIUS, ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';

interface TouchDownCardProps {
  /** Accessibility label. */
  label: string;
  /** Border color; a neutral one by default. */
  color?: string;
  children: ReactNode;
}

/** Card for stats of attended events. */
export function TouchDownCard({ label, color, children }: TouchDownCardProps) {
  const colors = useColors();
  return (
    <View
      role="region"
      aria-label={label}
      style={[
        styles.card,
        { backgroundColor: colors.surface, borderColor: color ? alpha(color, 0.42) : colors.edge },
      ]}
    >
      {children}
    </View>
  );
}

export function TouchDownCardTitle({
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
  const colors = useColors();
  return (
    <View style={styles.line}>
      <View style={styles.title}>
        <Icon name={icon} size={18} color={color ? colors.ink(color) : 'primaryInk'} />
        <Text variant="heading" role="heading" style={styles.words}>
          {title}
        </Text>
      </View>
      {end}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: ROW_GAP, padding: GUTTER, borderRadius: RADIUS.card, borderWidth: 1, overflow: 'hidden' },
  // `end` wraps below the title if it doesn't fit beside it.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', columnGap: 10 },
  title: { flexGrow: 1, flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flexShrink: 1 },
});
