import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { vibing } from '../../eventkit/eventText';
import { SPACING, useRoles } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Pill, type PillProps } from '../../ui/Pill';
import type { OfPage } from '../useEventPage';
import { canCrossPaths, openCrossedPaths } from '../useVisit';

const vibes = (count: number) => (count === 1 ? '1 Voru' : `${count} Vibes`);

/** The small things to do with an event: quiet, side by side. */
export function VisitRow({ page, onChat }: OfPage & { onChat?: () => void }) {
  const roles = useRoles();
  const { event, userId, standing, visit, isCancelled, isOver } = page;
  const { isVibed, isInCalendar } = standing;
  const count = vibes(vibing(event));
  const coming = userId && !isCancelled ? comingOf(page) : [];
  return (
    <View style={styles.row}>
      <Quiet
        icon="zap"
        label={count}
        accessibilityLabel={`${isVibed ? 'Take your vibe back' : 'Voru this event'}. ${count}`}
        selected={isVibed}
        onPress={page.vibe}
      />
      {coming.map((pill, index) => (
        <Quiet key={pill.icon} {...pill} color={standing.isHere ? roles.success : undefined}>
          {index === 0 && <GlitterBurst trigger={visit.landed} size={160} />}
        </Quiet>
      ))}
      {!!userId && !isCancelled && !isOver && !!event.event_date && (
        <Quiet
          icon="calendar"
          label={isInCalendar ? 'In Calendar' : 'Calendar'}
          accessibilityLabel={isInCalendar ? undefined : 'Add to Calendar'}
          color={isInCalendar ? roles.success : undefined}
          selected={isInCalendar}
          disabled={isInCalendar || visit.isBusy('calendar')}
          onPress={visit.addToCalendar}
        />
      )}
      {onChat && <Quiet icon="message-circle" label="Event Chat" onPress={onChat} />}
    </View>
  );
}

/**
 * Being reminded, until there is a Touch Down to make. Who is going finds that at the page's foot. An event without a
 * start time has both for most of its day.
 */
function comingOf({ standing, visit, landing, isLanding, mayRemind, event, isOver }: OfPage['page']) {
  const { isHere, hasReminder } = standing;
  if (isHere) {
    const touchedDown = {
      icon: 'check',
      label: 'Touched Down',
      selected: true,
      disabled: visit.isBusy('touchDown'),
      onPress: visit.takeBack,
    };
    const crossed = { icon: 'users', label: 'Crossed Paths', selected: true, onPress: openCrossedPaths };
    return canCrossPaths() ? [touchedDown, crossed] : [touchedDown];
  }
  // Afterwards only those who were there have something left to do.
  if (isOver) return [];
  const touchDown = {
    icon: 'map-pin',
    label: 'Touch Down',
    disabled: visit.isBusy('touchDown'),
    onPress: visit.touchDown,
  };
  const reminder = {
    icon: 'bell',
    label: hasReminder ? 'Reminder On' : 'Remind Me',
    selected: hasReminder,
    disabled: visit.isBusy('reminder') || (!mayRemind && !hasReminder),
    onPress: visit.remind,
  };
  if (!landing || isLanding) return mayRemind || hasReminder ? [reminder] : [];
  return mayRemind && !event.event_time ? [touchDown, reminder] : [touchDown];
}

function Quiet({ children, ...pill }: PillProps & { children?: ReactNode }) {
  return (
    <View style={styles.cell}>
      <Pill soft {...pill} style={styles.quiet} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Large text leaves room for two in a row.
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  cell: { flexGrow: 1 },
  quiet: { minHeight: 44, borderRadius: 14, paddingHorizontal: SPACING.xs },
});
