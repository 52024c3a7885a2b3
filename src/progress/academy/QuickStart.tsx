import { StyleSheet, View } from 'react-native';
import { TUTORIALS } from '../../shell/tutorials/tutorials';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const QUICK_START_CARDS = [
  { icon: 'zap', label: 'Tune In', color: '#00f2ff', starts: 'welcome' },
  { icon: 'home', label: 'Vuv Uvod', color: '#ef4444', starts: 'the_drop' },
  { icon: 'briefcase', label: 'Biz Hub', color: '#f59e0b', starts: 'business_intro' },
].filter(({ starts }) => TUTORIALS.some(({ id }) => id === starts));

/** Recommended first tutorials. */
export function QuickStart({ onStart }: { onStart: (id: string) => void }) {
  const colors = useColors();
  return (
    <View style={styles.group}>
      <Text variant="over" role="heading">
        Quick Start
      </Text>
      <View style={styles.row}>
        {QUICK_START_CARDS.map(({ icon, label, color, starts }) => (
          <PressableScale
            key={starts}
            accessibilityLabel={`Start ${label}`}
            haptic=""
            onPress={() => onStart(starts)}
            style={[styles.card, { backgroundColor: colors.soft(color) }]}
          >
            <Icon name={icon} size={18} color={colors.softInk(color)} />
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
