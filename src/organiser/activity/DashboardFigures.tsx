/*
 * Draws the full numbers of one event: a ring for arrivals, figures, the split of responses,
 * revenue and the latest attendees. It loads the counts itself, but starts from those the parent
 * remembers and reports each fresh set back, so that a reopened card can show numbers before the
 * new load ends. From the counts it derives the arrivals, the rate and the revenue, and hands the
 * rest on unchanged.
 */
import { useEffect, useEffectEvent } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { grouped } from '../../core/text/grouped';
import { checkedIn, type EventCounts } from '../../data/events/eventCounts';
import type { Event } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { SIGNAL, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Figure } from '../../ui/Figure';
import { InlineError } from '../../ui/InlineError';
import { Ring } from '../../ui/Ring';
import { Text } from '../../ui/Text';
import { useEventCounts } from '../useEventCounts';
import { RsvpBar } from './RsvpBar';
import { revenueOf } from './revenue';
import { TopAttendees } from './TopAttendees';

interface DashboardFiguresProps {
  event: Event;
  isOver: boolean;
  /** As they were when the card was last open. */
  known: EventCounts | undefined;
  /**
   * Called after a render in which a new set of counts has arrived, and not for the remembered
   * ones.
   */
  onKnown: (counts: EventCounts) => void;
}

/** Follows the event for as long as it stands open. */
export function DashboardFigures({ event, isOver, known, onKnown }: DashboardFiguresProps) {
  const roles = useRoles();
  const money = useCurrency().format;
  const { value, state, reload } = useEventCounts(event.id);
  // Fresh counts win; the remembered ones fill in until the first load succeeds.
  const counts = value ?? known;
  // Lets the effect call the latest callback without depending on it. As a dependency, a callback
  // created anew on each render would run the effect again every time.
  const keep = useEffectEvent(onKnown);
  useEffect(() => {
    if (value) keep(value);
  }, [value]);

  // False unless the load failed. It is used twice: alone when there are no counts at all, and
  // above the older numbers when there are.
  const failed = state === 'error' && (
    <InlineError title="The numbers could not be loaded" onRetry={reload} />
  );
  // From here on counts exist. Without them the error takes precedence over the spinner, which
  // would otherwise turn on after a failed load.
  if (!counts) return failed || <ActivityIndicator color={roles.primaryInk} style={styles.waiting} />;
  const { going, acts = 0, vibes, messages } = counts;
  const arrived = checkedIn(counts, isOver);
  // With 30 arrived of 40 going the rate is 75, and the ring gets 0.75. Nobody going gives 0
  // instead of a division by zero.
  const rate = going ? Math.round((arrived / going) * 100) : 0;
  // The acts are taken off before revenue is worked out: 40 going with 3 acts leaves 37. The floor
  // of 0 covers more acts than people going.
  const revenue = revenueOf(event, Math.max(0, going - acts), money);
  const success = roles.ink(SIGNAL.success);
  return (
    <View style={styles.parts}>
      {failed}
      <View style={styles.row}>
        <Ring value={rate / 100} color={SIGNAL.success} label={`${arrived} checked in, ${rate}% rate`}>
          <Text style={styles.arrived} numberOfLines={1}>
            {grouped(arrived)}
          </Text>
          <Text variant="over">Checked In</Text>
          <Text variant="label" color={success}>{`${rate}% rate`}</Text>
        </Ring>
        <View style={styles.beside}>
          <Figure icon="users" color={roles.primary} label="Going" value={grouped(going)} />
          <Figure icon="zap" color="#f59e0b" label="Vibes" value={grouped(vibes)} />
        </View>
      </View>
      <View style={[styles.line, { backgroundColor: roles.line }]} />
      <RsvpBar {...counts} />
      <View style={styles.row}>
        <Figure icon="message-circle" color="#8b5cf6" label="Messages" value={grouped(messages)} />
        <Figure icon="credit-card" color="#06b6d4" label="Est. Revenue" {...revenue} />
      </View>
      <TopAttendees eventId={event.id} going={going} />
      <Button kind="ghost" icon="refresh-cw" label="Refresh" busy={state === 'loading'} onPress={reload} />
    </View>
  );
}

const styles = StyleSheet.create({
  waiting: { minHeight: 160 },
  parts: { gap: SPACING.md },
  row: { flexDirection: 'row', alignItems: 'stretch', gap: SPACING.sm },
  beside: { flex: 1, minWidth: 0, gap: SPACING.sm, marginLeft: SPACING.xs },
  arrived: { fontSize: 44, lineHeight: 46, fontWeight: '900', fontVariant: ['tabular-nums'] },
  line: { height: 1 },
});
