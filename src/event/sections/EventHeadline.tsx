import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { closedReason } from '../../data/events/eventHours';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';
import { WIDE_HEADER_BUTTONS_WIDTH } from '../WideEventHeader';
import { NextOccurrenceRow } from './NextOccurrenceRow';

/** Shows the event's title and a notice if the event is cancelled or suspended. */
export function EventHeadline({ page, isTwoPane }: EventPageProps & { isTwoPane: boolean }) {
  const colors = useColors();
  const { event, isCancelled, isOver } = page;
  const isGoing = page.viewerStatus.rsvp === 'going';
  const closedText = useNow((now) => closedReason(event, now));
  const title = (
    <Text variant="display" style={isTwoPane && styles.besideButtons}>
      {event.title || 'Untitled Yolv'}
    </Text>
  );
  return (
    <View style={styles.block}>
      {/* Wide pages have buttons at the top right, next to the title. */}
      {isTwoPane && title}
      {isCancelled && (
        <View role="alert" style={[styles.off, { backgroundColor: colors.soft(colors.danger) }]}>
          <Icon name="alert-circle" size={18} color={colors.softInk(colors.danger)} />
          <Text variant="row" color={colors.softInk(colors.danger)}>
            {closedText}
          </Text>
        </View>
      )}
      {!!event.auto_hidden && !isCancelled && (
        <View role="alert" style={[styles.off, { backgroundColor: colors.soft(colors.warning) }]}>
          <Icon name="eye-off" size={18} color={colors.softInk(colors.warning)} />
          <Text variant="row" color={colors.softInk(colors.warning)} style={styles.reason}>
            {page.isClosed
              ? `Our team is checking this Yolv, so its page is closed for now.${isGoing ? ' Your ticket stays valid.' : ''}`
              : 'Hidden from others for now: our team is looking at it.'}
          </Text>
        </View>
      )}
      {(isOver || isCancelled) && !!event.is_recurring && <NextOccurrenceRow event={event} />}
      {!isTwoPane && title}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.md },
  besideButtons: { marginRight: WIDE_HEADER_BUTTONS_WIDTH, minHeight: 40 },
  off: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, borderRadius: 14, padding: SPACING.md },
  reason: { flex: 1 },
});
