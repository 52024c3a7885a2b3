import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import type { PlannedStop } from '../../data/people/pathMap';
import { openEventById } from '../../shell/openEventById';
import { ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { GlowDot } from './GlowDot';

export function PlannedStopRow({ stop }: { stop: PlannedStop }) {
  const colors = useColors();
  const { title, event_date, city } = stop.events;
  const name = title || 'Unknown Event';
  const when = [shortDate(event_date, { year: true }), city].filter(Boolean).join(' · ');
  return (
    <PressableScale
      accessibilityLabel={`${name}, ${when}`}
      scaleTo={0.98}
      onPress={() => void openEventById(stop.event_id)}
      style={styles.row}
    >
      <GlowDot color={colors.primary} size={8} />
      <View style={styles.text}>
        <Text variant="row" numberOfLines={1}>
          {name}
        </Text>
        <Text variant="caption" numberOfLines={1}>
          {when}
        </Text>
      </View>
      <Icon name="chevron-right" size={17} color="muted" />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, borderRadius: 14 },
  text: { flex: 1, minWidth: 0 },
});
