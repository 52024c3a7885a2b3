import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { OwnSection } from '../../shell/slots';
import { SIGNAL, useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import { findMemories } from './memories';
import { CardTitle, NightCard } from './NightCard';
import { useNights } from './useNights';

const SHOWN = 3;

/** Where somebody was on this day in earlier years. */
export default function MemoriesCard(given: OwnSection) {
  const roles = useRoles();
  const now = useMinute().getTime();
  const memories = findMemories(useNights(given), now).slice(0, SHOWN);
  if (memories.length === 0) return null;
  return (
    <NightCard label="On this day">
      <CardTitle icon="clock" color={SIGNAL.warning} title="On this day" />
      {memories.map(({ when, title, city, date }) => (
        <View key={date} style={styles.memory}>
          <Text variant="heading" role="none" color={roles.ink(SIGNAL.warning)}>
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
    </NightCard>
  );
}

const styles = StyleSheet.create({ memory: { gap: 2 }, title: { fontWeight: '800' } });
