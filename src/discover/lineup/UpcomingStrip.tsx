import { ScrollView, StyleSheet, View } from 'react-native';
import { CalendarManager } from '../../data/events/calendarManager';
import { useRead } from '../../data/kit/useRead';
import { getCategoryColor } from '../../eventkit/categories';
import { shortDate } from '../../eventkit/eventText';
import { isOff } from '../../eventkit/isOff';
import { GUTTER, RADIUS, RING, SPACING, useRoles } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const SHOWN = 8;

/** What begins next; a tap leads to its day. */
export function UpcomingStrip({ onSelect }: { onSelect: (day: string) => void }) {
  const roles = useRoles();
  const { value } = useRead('upcoming', () => CalendarManager.fetchUpcoming(SHOWN));
  const events = value?.filter((event) => !isOff(event)) ?? [];
  if (!events.length) return null;
  return (
    <View style={styles.section}>
      <Text variant="over" role="heading">
        Coming up
      </Text>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.cards}
      >
        {events.map((event) => {
          const day = event.event_date ?? '';
          const color = event.category_color || getCategoryColor(event.category);
          return (
            <PressableScale
              key={event.id}
              accessibilityLabel={[event.title, shortDate(day), event.event_time].filter(Boolean).join(', ')}
              onPress={() => onSelect(day)}
              style={[styles.card, { backgroundColor: roles.fill }]}
            >
              <View style={styles.date}>
                <View style={[styles.dot, { backgroundColor: color }]} />
                <Text variant="label" color="primaryInk">
                  {shortDate(day)}
                </Text>
              </View>
              <Text variant="cardBody" numberOfLines={2} style={styles.title}>
                {event.title || 'Untitled Yolv'}
              </Text>
              {!!event.event_time && <Text variant="small">{event.event_time}</Text>}
            </PressableScale>
          );
        })}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm, paddingTop: SPACING.sm },
  strip: { marginHorizontal: -GUTTER, marginVertical: -RING, flexGrow: 0 },
  cards: { gap: SPACING.sm, paddingHorizontal: GUTTER, paddingVertical: RING },
  card: { width: 130, minHeight: 96, padding: 12, gap: SPACING.xs, borderRadius: RADIUS.glass },
  date: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  title: { flex: 1, fontWeight: '700' },
});
