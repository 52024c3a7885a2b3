import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { ProfileSlotProps } from '../../shell/slots';
import { AchievementRow } from '../../ui/AchievementRow';
import { Text } from '../../ui/Text';
import { buildTouchDownStreak } from './streak';
import { usePastTouchDowns } from './usePastTouchDowns';

/** Consecutive weekends with a Touch Down. */
export default function StreakCard(slotProps: ProfileSlotProps) {
  const now = useMinute().getTime();
  const nights = usePastTouchDowns(slotProps);
  const { current, longest, message } = buildTouchDownStreak(
    nights.map((night) => night?.checked_in_at),
    now,
  );
  if (longest === 0) return null;
  // From two weekends on, the title already shows the number.
  const isRunning = current >= 2;
  return (
    <AchievementRow
      label="Weekend streak"
      emoji="⚡"
      title={message.replace('🔥 ', '')}
      end={
        !isRunning && (
          <View accessible aria-label={`${current} weekend${current === 1 ? '' : 's'}`} style={styles.end}>
            <Text variant="number">{current}</Text>
            <Text variant="caption">{`wknd${current === 1 ? '' : 's'}`}</Text>
          </View>
        )
      }
    >
      <Text variant="caption">{`Personal best: ${longest} weekend${longest === 1 ? '' : 's'}`}</Text>
    </AchievementRow>
  );
}

const styles = StyleSheet.create({ end: { alignItems: 'center' } });
