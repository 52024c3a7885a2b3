import { StyleSheet, View } from 'react-native';
import { useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { crewLine, heatLine } from './cardText';
import type { EventCardProps } from './props';

/** How many of one's own people come, and how warm it gets. */
export function HeatRow({
  event,
  crewCount,
  isPassed,
}: Pick<EventCardProps, 'event' | 'crewCount'> & { isPassed: boolean }) {
  const roles = useRoles();
  const heat = isPassed ? null : heatLine(event);
  if (!crewCount && !heat) return null;
  const warm = roles.ink(heat?.live ? roles.success : roles.warning);
  return (
    <View style={styles.row}>
      {crewCount > 0 && (
        <View style={styles.line}>
          <Icon name="users" size={16} color="primaryInk" />
          <Text variant="label" color="primaryInk" style={styles.text}>
            {crewLine(crewCount)}
          </Text>
        </View>
      )}
      {heat && (
        <View style={styles.line}>
          {heat.live ? (
            <View style={[styles.dot, { backgroundColor: roles.success }]} />
          ) : (
            <Icon name="trending-up" size={16} color={warm} />
          )}
          <Text variant="label" color={warm} style={styles.text}>
            {heat.live ? `🔥 ${heat.text}` : heat.text}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 14, rowGap: 4 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 18, maxWidth: '100%' },
  text: { letterSpacing: 0, flexShrink: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
