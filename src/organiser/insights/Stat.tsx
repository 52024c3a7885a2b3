import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';

interface StatProps {
  label: string;
  /** Undefined while loading. */
  value?: number;
  icon: string;
  color: string;
}

export function Stat({ label, value, icon, color }: StatProps) {
  const colors = useColors();
  return (
    <View style={styles.stat}>
      <View style={styles.line}>
        <Icon name={icon} size={15} color={colors.ink(color)} />
        {value === undefined ? (
          <Skeleton width={32} height={16} style={styles.waiting} />
        ) : (
          <Text variant="number" numberOfLines={1} adjustsFontSizeToFit style={styles.number}>
            {groupThousands(value)}
          </Text>
        )}
      </View>
      <Text variant="small" center numberOfLines={1}>
        {label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  // Grows with its label, because four equal columns are too narrow at 360 px.
  stat: { flexGrow: 1, flexShrink: 1, minWidth: 0, alignItems: 'center', gap: 2 },
  line: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  number: { flexShrink: 1, fontSize: 18 },
  waiting: { marginVertical: 4.5 },
});
