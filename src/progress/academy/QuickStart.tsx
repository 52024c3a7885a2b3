import { StyleSheet, View } from 'react-native';
import { TUTORIALS } from '../../shell/tutorials/tutorials';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const CARDS = [
  { icon: 'zap', label: 'Tune In', color: '#00f2ff', starts: 'welcome' },
  { icon: 'home', label: 'Vuv Uvod', color: '#ef4444', starts: 'the_drop' },
  { icon: 'briefcase', label: 'Biz Hub', color: '#f59e0b', starts: 'business_intro' },
].filter(({ starts }) => TUTORIALS.some(({ id }) => id === starts));

/** Where to begin. */
export function QuickStart({ onStart }: { onStart: (id: string) => void }) {
  const roles = useRoles();
  return (
    <View style={styles.group}>
      <Text variant="over" role="heading">
        Quick Start
      </Text>
      <View style={styles.row}>
        {CARDS.map(({ icon, label, color, starts }) => (
          <PressableScale
            key={starts}
            accessibilityLabel={`Start ${label}`}
            haptic=""
            onPress={() => onStart(starts)}
            style={[styles.card, { backgroundColor: roles.soft(color) }]}
          >
            <Icon name={icon} size={18} color={roles.softInk(color)} />
            <Text variant="label" numberOfLines={1} style={styles.label}>
              {label}
            </Text>
          </PressableScale>
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  group: { gap: SPACING.sm },
  row: { flexDirection: 'row', gap: SPACING.sm },
  card: {
    flex: 1,
    minWidth: 0,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
    paddingHorizontal: SPACING.sm,
    borderRadius: 14,
  },
  label: { flexShrink: 1, letterSpacing: 0 },
});
