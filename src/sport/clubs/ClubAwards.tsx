import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { openEventById } from '../../shell/openEventById';
import { ROW_GAP, useColors } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { ClubAward } from './useClubPage';

/** Returns e.g. "Mar 2026". */
const monthText = (day: string) => shortDate(day, { year: true }).slice(3);

/** Awards of the club. Any host can give one, so each links to its event, which can be reported. */
export function ClubAwardList({ awards }: { awards: readonly ClubAward[] }) {
  const colors = useColors();
  return (
    <View role="list" aria-label="Awards">
      {awards.map(({ id, event_id, award_icon, award_label, events: event, stat_value, stat_label }) => (
        <View key={id} role="listitem">
          <PressableScale
            scaleTo={0.98}
            onPress={() => void openEventById(event_id)}
            style={[styles.row, { borderBottomColor: colors.line }]}
          >
            <Text aria-hidden style={styles.icon}>
              {award_icon || '🏆'}
            </Text>
            <View style={styles.words}>
              <Text variant="row">{award_label}</Text>
              <Text variant="caption" numberOfLines={1}>
                {[event?.title, event?.event_date && monthText(event.event_date)].filter(Boolean).join(' · ')}
              </Text>
            </View>
            {stat_value !== null && (
              <Text variant="label" color="primaryInk">
                {[stat_value, stat_label].filter((part) => part !== null).join(' ')}
              </Text>
            )}
          </PressableScale>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, borderBottomWidth: 1 },
  icon: { fontSize: 28, lineHeight: 36 },
  words: { flex: 1, minWidth: 0, gap: 2 },
});
