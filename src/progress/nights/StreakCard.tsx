import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { OwnSection } from '../../shell/slots';
import { GUTTER, SIGNAL, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { NightCard } from './NightCard';
import { buildTouchDownStreak } from './streak';
import { useNights } from './useNights';

/** How many weekends in a row somebody was out. */
export default function StreakCard(given: OwnSection) {
  const roles = useRoles();
  const now = useMinute().getTime();
  const nights = useNights(given);
  const { current, longest, message } = buildTouchDownStreak(
    nights.map((night) => night?.checked_in_at),
    now,
  );
  if (longest === 0) return null;
  const isHot = current >= 2;
  return (
    <NightCard label="Weekend streak" color={isHot ? SIGNAL.vibe : undefined}>
      <View style={styles.row}>
        <View accessible aria-label={`${current} weekend${current === 1 ? '' : 's'}`} style={styles.side}>
          <View style={styles.figure}>
            <Icon name="zap" size={20} color={isHot ? roles.ink(SIGNAL.vibe) : 'muted'} />
            <Text variant="day">{current}</Text>
          </View>
          <Text variant="caption">{`wknd${current === 1 ? '' : 's'}`}</Text>
        </View>
        <View style={styles.words}>
          <Text variant="row">{message}</Text>
          <Text variant="caption">{`Personal best: ${longest} weekend${longest === 1 ? '' : 's'}`}</Text>
        </View>
      </View>
    </NightCard>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: GUTTER },
  side: { alignItems: 'center' },
  figure: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  words: { flex: 1, minWidth: 0, gap: SPACING.xs },
});
