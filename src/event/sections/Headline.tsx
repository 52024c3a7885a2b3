import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { whyClosed } from '../../data/events/eventHours';
import { SEE_POSTER } from '../../eventkit/eventText';
import { SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { PRICE_AT_FOOT_FROM } from '../pageLayout';
import type { OfPage } from '../useEventPage';
import { Description } from './Description';
import { Facts } from './Facts';
import { NextDate } from './NextDate';
import { listsPrices } from './TicketOptions';

/** What it is called, what it says about itself, and everything to know before going. */
export function Headline({ page }: OfPage) {
  const roles = useRoles();
  const { width } = useWindowDimensions();
  const { event, isCancelled, isOver, canAnswer } = page;
  const isGoing = page.standing.answer === 'going';
  const closed = useNow((now) => whyClosed(event, now));
  // It stands beside the answer if there is room, or among the tickets and places to choose from. Held back, it is
  // told on tickets alone.
  const isPriceSaid =
    (canAnswer && width >= PRICE_AT_FOOT_FROM) ||
    (page.isClosed && !isGoing) ||
    listsPrices(event) ||
    !!event.rsvp_tiers?.length;
  return (
    <View style={styles.block}>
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
      {isOver && !isCancelled && (
        <View style={[styles.off, { backgroundColor: roles.fill }]}>
          <Icon name="calendar" size={18} color="muted" />
          <Text variant="row" color="muted">
            This Yolv is over
          </Text>
        </View>
      )}
      {(isOver || isCancelled) && !!event.is_recurring && <NextDate event={event} />}
      <View style={styles.words}>
        <Text variant="display">{event.title || 'Untitled Yolv'}</Text>
        {!!event.description && event.description !== SEE_POSTER.description && (
          <Description text={event.description} />
        )}
      </View>
      <Facts page={page} isPriceSaid={isPriceSaid} />
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.md },
  off: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, borderRadius: 14, padding: SPACING.md },
  reason: { flex: 1 },
  words: { gap: SPACING.sm },
});
