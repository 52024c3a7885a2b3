import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { ProfileSlotProps } from '../../shell/slots';
import { SIGNAL_COLORS, useColors } from '../../theme';
import { Text } from '../../ui/Text';
import { findMemories } from './memories';
import { TouchDownCard, TouchDownCardTitle } from './TouchDownCard';
import { usePastTouchDowns } from './usePastTouchDowns';

const MAX_MEMORIES = 3;

/** Events that the user attended on this date in earlier years. */
export default function MemoriesCard(slotProps: ProfileSlotProps) {
  const colors = useColors();
  const now = useMinute().getTime();
  const memories = findMemories(usePastTouchDowns(slotProps), now).slice(0, MAX_MEMORIES);
  if (memories.length === 0) return null;
  return (
    <TouchDownCard label="On this day">
      <TouchDownCardTitle icon="clock" color={SIGNAL_COLORS.warning} title="On this day" />
      {memories.map(({ when, title, city, date }) => (
        <View key={date} style={styles.memory}>
          <Text variant="heading" role="none" color={colors.ink(SIGNAL_COLORS.warning)}>
            {when}
          </Text>
          <Text variant="cardBody" color="muted" numberOfLines={2}>
            {'you Touched Down at '}
            <Text variant="cardBody" style={styles.title}>
              {title}
            </Text>
            {city ? ` · ${city}` : ''}
          </Text>
        </View>
      ))}
    </TouchDownCard>
  );
}

const styles = StyleSheet.create({ memory: { gap: 2 }, title: { fontWeight: '800' } });
