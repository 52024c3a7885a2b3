import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { vibeCountOf } from '../../eventkit/eventText';
import { SPACING, useColors } from '../../theme';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { Pill, type PillProps } from '../../ui/Pill';
import type { EventPageProps } from '../useEventPage';
import { isCrossedPathsEnabled, openCrossedPaths } from '../useVisitActions';

const vibes = (count: number) => (count === 1 ? '1 Voru' : `${count} Vibes`);

/** Shows secondary actions such as vibe, reminder, calendar and chat as pills. */
export function VisitActions({ page, onChat }: EventPageProps & { onChat?: () => void }) {
  const colors = useColors();
  const { event, userId, viewerStatus, visit, isCancelled, isOver } = page;
  const { isVibed, isInCalendar } = viewerStatus;
  const count = vibes(vibeCountOf(event));
  const arrivalActions = userId && !isCancelled ? arrivalActionsOf(page) : [];
  return (
    <View style={styles.row}>
      <SoftPill
        icon="zap"
        label={count}
        accessibilityLabel={`${isVibed ? 'Take your vibe back' : 'Voru this event'}. ${count}`}
        selected={isVibed}
        onPress={page.vibe}
      />
      {arrivalActions.map((action, index) => (
        <SoftPill key={action.icon} {...action} color={viewerStatus.isHere ? colors.success : undefined}>
          {index === 0 && <GlitterBurst trigger={visit.touchedDownAt} size={160} />}
        </SoftPill>
      ))}
      {!!userId && !isCancelled && !isOver && !!event.event_date && (
        <SoftPill
          icon="calendar"
          label={isInCalendar ? 'In Calendar' : 'Calendar'}
          accessibilityLabel={isInCalendar ? undefined : 'Add to Calendar'}
          color={isInCalendar ? colors.success : undefined}
          selected={isInCalendar}
          disabled={isInCalendar || visit.isBusy('calendar')}
          onPress={visit.addToCalendar}
        />
      )}
      {onChat && <SoftPill icon="message-circle" label="Event Chat" onPress={onChat} />}
    </View>
  );
}

/**
 * Returns the Touch Down and reminder actions. Omits Touch Down if the bar at the bottom already offers it as
 * the next step.
 */
function arrivalActionsOf({
  viewerStatus,
  visit,
  touchDownState,
  canTouchDown,
  mayRemind,
  event,
  isOver,
}: EventPageProps['page']) {
  const { isHere, hasReminder } = viewerStatus;
  if (isHere) {
    const touchedDown = {
      icon: 'check',
      label: 'Touched Down',
      selected: true,
      disabled: visit.isBusy('touchDown'),
      onPress: visit.undoTouchDown,
    };
    const crossedPaths = { icon: 'users', label: 'Crossed Paths', selected: true, onPress: openCrossedPaths };
    return isCrossedPathsEnabled() ? [touchedDown, crossedPaths] : [touchedDown];
  }
  // After the event, only people who were there have an action left.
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
  if (!touchDownState || canTouchDown) return mayRemind || hasReminder ? [reminder] : [];
  return mayRemind && !event.event_time ? [touchDown, reminder] : [touchDown];
}

function SoftPill({ children, ...pill }: PillProps & { children?: ReactNode }) {
  return (
    <View style={styles.cell}>
      <Pill soft {...pill} style={styles.quiet} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  // Wraps to two pills per row with large text.
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  cell: { flexGrow: 1 },
  quiet: { minHeight: 44, borderRadius: 14, paddingHorizontal: SPACING.xs },
});
