/*
 * Shows a tappable heading with a short summary of the event's numbers, and the full stats below
 * it once opened. The counts are loaded here, whether open or closed, and shared with the stats,
 * so opening needs no load of its own. While the door is open, a progress bar shows how many of
 * those going have arrived, also when the dashboard is closed.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { groupThousands } from '../../core/text/numbers';
import { checkedIn } from '../../data/events/eventCounts';
import { isDoorClosed } from '../../data/events/eventHours';
import type { EventSlotProps } from '../../shell/slots';
import { ROW_GAP, SPACING } from '../../theme';
import { Badge } from '../../ui/Badge';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { ProgressBar } from '../../ui/ProgressBar';
import { Text } from '../../ui/Text';
import { useEventCounts } from '../useEventCounts';
import { DashboardStats } from './DashboardStats';

const TITLE = 'Organizer Dashboard';

/** One-line summary of the event's stats; expands on tap. */
export function OrganizerDashboard({ event, isOver, isDoorOpen }: EventSlotProps) {
  // Live means that the door has not closed yet, which can be true before it opens; until then the
  // badge is quiet.
  const isLive = useNow((now) => !isDoorClosed(event, now));
  const [isOpen, setOpen] = useState(false);
  const counts = useEventCounts(event.id);
  const { value, state } = counts;
  // 0 until counts arrive, so the progress bar can be drawn before the first load. It also shows 0
  // when nobody is going, which avoids dividing by zero.
  const arrived = value ? checkedIn(value, isOver) : 0;
  // Stays undefined without counts. The order is fixed: the caption picks the parts by index to
  // set the second one, the arrivals, in bold.
  const summary = value && [
    `${groupThousands(value.going)} going`,
    `${groupThousands(arrived)} checked in`,
    `${groupThousands(value.vibes)} vibes`,
  ];
  // Closed with counts it reads like "40 going · 30 checked in · 12 vibes". An error is named just
  // when there are no counts to show; with older ones the summary stays. When open, or during the
  // first load, the general line stands here.
  const caption =
    summary && !isOpen
      ? summary.join(' · ')
      : state === 'error' && !value
        ? 'The numbers could not be loaded'
        : 'Who comes, who is in, what it brings';
  return (
    <View style={styles.dashboard}>
      <PressableScale
        accessibilityLabel={isOpen ? `Close ${TITLE}` : `${TITLE}, ${caption}`}
        accessibilityState={{ expanded: isOpen }}
        aria-expanded={isOpen}
        scaleTo={0.98}
        onPress={() => setOpen(!isOpen)}
        style={styles.head}
      >
        <View style={styles.line}>
          <Text variant="row" accessibilityRole="header" style={styles.title}>
            {TITLE}
          </Text>
          {isLive && <Badge count="LIVE" quiet={!isDoorOpen} />}
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
        </View>
        <Text variant="caption">
          {isDoorOpen && summary && !isOpen ? (
            <>
              {`${summary[0]} · `}
              <Text variant="caption" color="text" style={styles.arrived}>
                {summary[1]}
              </Text>
              {` · ${summary[2]}`}
            </>
          ) : (
            caption
          )}
        </Text>
      </PressableScale>
      {isDoorOpen && (
        <ProgressBar
          value={value?.going ? arrived / value.going : 0}
          label={`${arrived} of ${value?.going ?? 0} checked in`}
        />
      )}
      {isOpen && <DashboardStats event={event} isOver={isOver} counts={counts} />}
    </View>
  );
}

const styles = StyleSheet.create({
  dashboard: { gap: SPACING.sm, marginBottom: SPACING.sm },
  head: { minHeight: 44 },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  title: { flex: 1, minWidth: 0 },
  arrived: { fontWeight: '700' },
});
