/*
 * Draws the opened part of the dashboard: a row of four stats, the expected revenue, the split of
 * responses and the latest attendees. It loads no counts of its own; the parent passes in the
 * whole result of its hook, so the summary above and the stats here show the same numbers, and a
 * retry or refresh here updates both. Arrivals, rate and revenue are worked out from those counts
 * on each render.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { checkedIn } from '../../data/events/eventCounts';
import type { Event } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { InlineError } from '../../ui/InlineError';
import { Text } from '../../ui/Text';
import { useIsTextLarge } from '../../ui/useIsTextLarge';
import type { useEventCounts } from '../useEventCounts';
import { RsvpBreakdown } from './RsvpBreakdown';
import { expectedRevenueOf } from './revenue';
import { TopAttendees } from './TopAttendees';

interface DashboardStatsProps {
  event: Event;
  isOver: boolean;
  /**
   * The whole hook result and not just the numbers, because the error needs the state and the
   * buttons need reload.
   */
  counts: ReturnType<typeof useEventCounts>;
}

/** All stats of the event, and its latest attendees. */
export function DashboardStats({ event, isOver, counts }: DashboardStatsProps) {
  const colors = useColors();
  const money = useCurrency().format;
  const { value, state, reload } = counts;
  // Stands alone if nothing has loaded yet, or above the last numbers if a later load failed.
  const error = state === 'error' && <InlineError title="The numbers could not be loaded" onRetry={reload} />;
  // Past this line the counts are present. The error is tried first, so a failed first load offers
  // a retry in place of a spinner.
  if (!value) return error || <ActivityIndicator color={colors.primaryInk} style={styles.waiting} />;
  const { going, acts = 0, vibes, messages } = value;
  const arrived = checkedIn(value, isOver);
  // 30 checked in of 40 going gives 75. The check for 0 keeps NaN out of the note.
  const rate = going ? Math.round((arrived / going) * 100) : 0;
  // The acts don't count towards revenue: 40 going with 3 acts is worked out for 37. A missing
  // number of acts counts as 0, and the result can't drop below 0.
  const revenue = expectedRevenueOf(event, Math.max(0, going - acts), money);
  // Shared by the three sections, so each is ruled off from what stands above it.
  const separatorStyle = { borderTopWidth: 1, borderTopColor: colors.line };
  return (
    <View style={styles.parts}>
      {error}
      <View style={[styles.figures, separatorStyle]}>
        <DashboardStat value={going} label="Going" />
        <DashboardStat value={arrived} label="Checked In" note={`${rate}% rate`} />
        <DashboardStat value={vibes} label="Vibes" />
        <DashboardStat value={messages} label="Messages" />
      </View>
      <View style={[styles.revenue, separatorStyle]}>
        <View style={styles.text}>
          <Text variant="row">Est. Revenue</Text>
          <Text variant="caption">{revenue.note}</Text>
        </View>
        <Text variant="number">{revenue.value}</Text>
      </View>
      <View style={[styles.rsvps, separatorStyle]}>
        <RsvpBreakdown {...value} />
        <TopAttendees eventId={event.id} going={going} />
        <Button kind="ghost" icon="refresh-cw" label="Refresh" busy={state === 'loading'} onPress={reload} />
      </View>
    </View>
  );
}

function DashboardStat({ value, label, note }: { value: number; label: string; note?: string }) {
  // One phrase for screen readers in place of three loose texts, such as "30 checked in, 75%
  // rate".
  const spoken = `${groupThousands(value)} ${label.toLowerCase()}${note ? `, ${note}` : ''}`;
  const isTextLarge = useIsTextLarge();
  return (
    <View role="img" aria-label={spoken} style={[styles.figure, isTextLarge && styles.half]}>
      <Text variant="number" numberOfLines={1}>
        {groupThousands(value)}
      </Text>
      <Text variant="caption" center>
        {label}
      </Text>
      {!!note && (
        <Text variant="caption" center>
          {note}
        </Text>
      )}
    </View>
  );
}

/**
 * The minimum widths decide how the stats wrap. Four at 24% take 96% and fit one line; at 45%,
 * used for large text, two take 90% and a third moves down. A horizontal gap between them would
 * use up that slack.
 */
const styles = StyleSheet.create({
  waiting: { minHeight: 160 },
  parts: { gap: ROW_GAP },
  figures: { flexDirection: 'row', flexWrap: 'wrap', rowGap: SPACING.sm, paddingTop: ROW_GAP },
  figure: { flexGrow: 1, flexShrink: 0, minWidth: '24%', alignItems: 'center' },
  half: { minWidth: '45%' },
  revenue: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP, paddingTop: ROW_GAP },
  text: { flex: 1, minWidth: 0 },
  rsvps: { gap: ROW_GAP, paddingTop: ROW_GAP },
});
