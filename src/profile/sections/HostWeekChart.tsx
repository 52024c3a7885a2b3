/*
 * Reads one week of activity for a host and turns it into a bar chart and a row of four figures.
 * weekStats derives both from the same rows, so they describe the same data. There are three
 * outcomes: nothing without rows, a short hint when the total is zero, and the chart with its
 * figures otherwise.
 */
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { shortCount } from '../../core/text/shortCount';
import { weekdayName } from '../../core/time/dates';
import { useRead } from '../../data/kit/useRead';
import { readHostWeek, weekStats } from '../../data/progress/hostWeek';
import type { ProfileSlotProps } from '../../shell/slots';
import { ROW_GAP } from '../../theme';
import { BarChart } from '../../ui/BarChart';
import { StatRow } from '../../ui/StatRow';
import { Text } from '../../ui/Text';

/** Responses to the user's events during this week. */
export default function HostWeekChart({ userId, refreshKey }: ProfileSlotProps) {
  const { value: week } = useRead(userId, () => readHostWeek(userId, refreshKey), String(refreshKey));
  // An empty or missing week hides the section with its heading; a week that has rows but no
  // activity gets past this and shows the hint.
  if (!week?.length) return null;
  // The two counts are formatted below, whereas dailyVibes and rsvpRate are displayed exactly as
  // weekStats returns them.
  const { days, total, rsvps, dailyVibes, rsvpRate } = weekStats(week);
  // Bars are keyed by day because their one-letter names repeat: Tuesday and Thursday both give T.
  // The full weekday name is passed along as the spoken text for the same reason.
  return (
    <View role="region" aria-label="Yolv Analytics" style={styles.section}>
      <View>
        <Text variant="row" accessibilityRole="header">
          Yolv Analytics
        </Text>
        <Text variant="caption">This week's activity</Text>
      </View>
      {total === 0 ? (
        <Text variant="cardBody" color="muted">
          Quiet so far. RSVPs and vibes on your Zuzez show here as they come in.
        </Text>
      ) : (
        <>
          <BarChart
            label="RSVPs and vibes by day"
            bars={days.map(({ day, count, isToday }) => ({
              key: day,
              name: weekdayName(day).slice(0, 1),
              spoken: weekdayName(day),
              count,
              isMarked: isToday,
            }))}
          />
          <StatRow
            stats={[
              { label: 'Total Activity', value: shortCount(total).replace('K', 'k') },
              { label: 'RSVPs', value: groupThousands(rsvps) },
              { label: 'Avg Daily Vibes', value: dailyVibes },
              { label: 'RSVP Rate', value: rsvpRate },
            ]}
          />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ section: { gap: ROW_GAP } });
