/*
 * Reads the week of a host and draws it as daily bars over four summary tiles. One helper derives
 * all the figures from the rows that were read, so bars and tiles rest on the same data. Bars
 * scales the days against each other, while Tile just prints text that is already formatted.
 */
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import { dayText } from '../../core/time/time';
import { useRead } from '../../data/kit/useRead';
import { readHostWeek, weekFigures } from '../../data/progress/hostWeek';
import type { OwnSection } from '../../shell/slots';
import { alpha, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { MotionView } from '../../ui/motion/MotionView';
import { useGrowth } from '../../ui/motion/useGrowth';
import { Text } from '../../ui/Text';

/**
 * Height of a full bar in points. The track style and the bar calculation share it, so the busiest
 * day fills its track exactly.
 */
const TRACK = 80;
/**
 * Smallest height of a drawn bar. One activity beside a day with 100 would come to 0.8 points and
 * is raised to 4; a day with none gets no bar, so the two stay distinguishable.
 */
const LEAST = 4;

/** What came in this week on the events that the signed-in person posted. */
export default function WeekChart({ userId, turn }: OwnSection) {
  const { value: week } = useRead(userId, () => readHostWeek(userId, turn), String(turn));
  // With no value or an empty list the whole section is left out, heading included. A week that
  // has rows but a total of 0 gets past this and shows the quiet message instead.
  if (!week?.length) return null;
  const { days, total, rsvps, dailyVibes, rsvpRate } = weekFigures(week);
  return (
    <View role="region" aria-label="Yolv Analytics" style={styles.section}>
      <View>
        <Text variant="heading">Yolv Analytics</Text>
        <Text variant="caption">This week's activity</Text>
      </View>
      {total === 0 ? (
        <Text variant="cardBody" color="muted">
          Quiet so far. RSVPs and vibes on your Zuzez show here as they come in.
        </Text>
      ) : (
        <>
          <Bars days={days} />
          <View style={styles.tiles}>
            <Tile label="Total Activity" value={shortCount(total)} />
            <Tile label="RSVPs" value={shortCount(rsvps)} />
            <Tile label="Avg Daily Vibes" value={dailyVibes} />
            <Tile label="RSVP Rate" value={rsvpRate} />
          </View>
        </>
      )}
    </View>
  );
}

function Bars({ days }: Pick<ReturnType<typeof weekFigures>, 'days'>) {
  const roles = useRoles();
  // The bars share this one growth style. It stands last in their style arrays, so it wins over
  // the fixed height or colour if it sets the same property.
  const growth = useGrowth('up');
  // The 1 keeps the divisor above zero when no day has a count. With counts of 2, 5 and 10 the
  // divisor is 10, and the bars become 16, 40 and 80 points high.
  const most = Math.max(1, ...days.map(({ count }) => count));
  // Spoken in place of the drawing, whose visible text is only a narrow weekday under each bar.
  // Days without activity are read out too, with their 0.
  const spoken = days.map(({ day, count }) => `${dayText(day, { weekday: 'long' })} ${count}`).join(', ');
  return (
    <View role="img" aria-label={`RSVPs and vibes by day: ${spoken}`} style={styles.bars}>
      {days.map(({ day, count, isToday }) => (
        <View key={day} style={styles.day}>
          <View style={[styles.track, { backgroundColor: roles.fill }]}>
            {count > 0 && (
              <MotionView
                style={[
                  styles.bar,
                  {
                    height: Math.max(LEAST, (count / most) * TRACK),
                    backgroundColor: isToday ? roles.primary : alpha(roles.primary, 0.55),
                  },
                  growth,
                ]}
              />
            )}
          </View>
          <Text variant="small" color={isToday ? 'text' : 'muted'} center>
            {dayText(day, { weekday: 'narrow' })}
          </Text>
        </View>
      ))}
    </View>
  );
}

function Tile({ label, value }: { label: string; value: string }) {
  const roles = useRoles();
  return (
    <View style={[styles.tile, { backgroundColor: roles.fill }]}>
      <Text variant="number" color="primaryInk">
        {value}
      </Text>
      <Text variant="caption">{label}</Text>
    </View>
  );
}

/**
 * The track aligns its content to the end, so bars stand on the bottom edge, and it clips whatever
 * reaches past its rounded corners.
 */
const styles = StyleSheet.create({
  section: { gap: ROW_GAP },
  bars: { flexDirection: 'row', gap: 10 },
  day: { flex: 1, gap: SPACING.xs },
  track: { height: TRACK, borderRadius: RADIUS.badge, overflow: 'hidden', justifyContent: 'flex-end' },
  bar: { borderRadius: RADIUS.badge },
  // Two in a row on a phone, four where there is room.
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  tile: { flexGrow: 1, flexBasis: 140, borderRadius: RADIUS.glass, padding: SPACING.md },
});
