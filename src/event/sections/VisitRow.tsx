import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../../theme';
import { ChoiceTile } from '../../ui/ChoiceTile';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import type { OfPage } from '../useEventPage';
import { canCrossPaths, openCrossedPaths } from '../useVisit';

/** The way there: being there, being reminded, and the calendar. */
export function VisitRow({ page }: OfPage) {
  const roles = useRoles();
  const { event, userId, standing, visit, hasStarted, isCancelled, isOver } = page;
  const { isHere, hasReminder, isInCalendar } = standing;
  // Afterwards only those who were there have something left to do.
  if (!userId || isCancelled || (isOver && !isHere)) return null;
  const isLanding = visit.isBusy('touchDown');
  // Without crossed paths to show, the tile says what is done.
  const after = canCrossPaths()
    ? { icon: 'users', label: 'Crossed Paths', onPress: openCrossedPaths }
    : { icon: 'check-circle', label: 'Touched Down', disabled: true, selected: true };
  const before = {
    icon: 'map-pin',
    label: isLanding ? 'Touching Down...' : 'Touch Down',
    busy: isLanding,
    // Until it starts, getting a ticket comes first.
    solid: hasStarted || !event.ticket_url,
    onPress: visit.touchDown,
  };
  return (
    <View style={styles.row}>
      <ChoiceTile {...(isHere ? { ...after, color: roles.success } : before)}>
        <GlitterBurst trigger={visit.landed} size={160} />
      </ChoiceTile>
      {!isOver && (
        <>
          <ChoiceTile
            icon={hasReminder ? 'bell-off' : 'bell'}
            label={hasReminder ? 'Reminder On' : 'Remind Me'}
            selected={hasReminder}
            busy={visit.isBusy('reminder')}
            // Nobody is reminded of what has begun.
            disabled={hasStarted && !hasReminder}
            onPress={visit.remind}
          />
          <ChoiceTile
            icon={isInCalendar ? 'check-circle' : 'calendar'}
            label={isInCalendar ? 'In Calendar' : 'Add to Calendar'}
            color={isInCalendar ? roles.success : undefined}
            selected={isInCalendar}
            disabled={isInCalendar}
            busy={visit.isBusy('calendar')}
            onPress={visit.addToCalendar}
          />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ row: { flexDirection: 'row', gap: SPACING.sm } });
