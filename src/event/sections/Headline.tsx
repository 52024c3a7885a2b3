import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { whyClosed } from '../../data/events/eventHours';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';
import { WIDE_BUTTONS } from '../WideBar';
import { NextDate } from './NextDate';

/** What it is called, and above that whether it takes place. */
export function Headline({ page, isBeside }: OfPage & { isBeside: boolean }) {
  const roles = useRoles();
  const { event, isCancelled, isOver } = page;
  const isGoing = page.standing.answer === 'going';
  const closed = useNow((now) => whyClosed(event, now));
  const title = (
    <Text variant="display" style={isBeside && styles.besideButtons}>
      {event.title || 'Untitled Yolv'}
    </Text>
  );
  return (
    <View style={styles.block}>
      {/* The buttons of a wide page stand at the right of the title, at the top. */}
      {isBeside && title}
      {isCancelled && (
        <View role="alert" style={[styles.off, { backgroundColor: roles.soft(roles.danger) }]}>
          <Icon name="alert-circle" size={18} color={roles.softInk(roles.danger)} />
          <Text variant="row" color={roles.softInk(roles.danger)}>
            {closed}
          </Text>
        </View>
      )}
      {!!event.auto_hidden && !isCancelled && (
        <View role="alert" style={[styles.off, { backgroundColor: roles.soft(roles.warning) }]}>
          <Icon name="eye-off" size={18} color={roles.softInk(roles.warning)} />
          <Text variant="row" color={roles.softInk(roles.warning)} style={styles.reason}>
            {page.isClosed
              ? `Our team is checking this Yolv, so its page is closed for now.${isGoing ? ' Your ticket stays valid.' : ''}`
              : 'Hidden from others for now: our team is looking at it.'}
          </Text>
        </View>
      )}
      {(isOver || isCancelled) && !!event.is_recurring && <NextDate event={event} />}
      {!isBeside && title}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.md },
  besideButtons: { marginRight: WIDE_BUTTONS, minHeight: 40 },
  off: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, borderRadius: 14, padding: SPACING.md },
  reason: { flex: 1 },
});
