/*
 * Shows one booking in a sheet, together with the two moves that can end it. The row passed in
 * supplies price, route and payment state, while a separate read by booking id supplies a newer
 * status. That status decides the colour, the wording and whether the buttons appear. The buttons
 * hand the booking to `useBookingMoves`, which asks, writes and then calls `onClose` once the
 * booking is no longer held.
 */
import { StyleSheet, View } from 'react-native';
import { EscrowService } from '../../data/economy/escrowService';
import { keyOf } from '../../data/kit/cacheKeys';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import type { Row } from '../../data/records';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { alpha, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { useReturns } from '../../ui/useReturns';
import { BookingRoute } from './BookingRoute';
import { NO_PAYMENT, priceOf, statusText } from './booking';
import { useBookingMoves } from './useBookingMoves';

interface Props {
  /**
   * Only `status` is replaced by the later read; `paid_at`, `client_id` and the price keep the
   * values of this row.
   */
  booking: Row<'service_bookings'>;
  onClose: () => void;
}

/** What was just booked: the client ends it here, or later among their bookings. */
export function ProofOfArrival({ booking, onClose }: Props) {
  const roles = useRoles();
  const isOffline = useIsOffline();
  const price = priceOf(booking, useCurrency().format);
  // `onClose` doubles as the callback for a stored end status and ignores the arguments it gets.
  // The sheet therefore also closes when a release finds the booking already disputed, but stays
  // open while the status is still "escrow_held" or can't be read.
  const moves = useBookingMoves(
    {
      release: 'Cargo Received ✓',
      released: 'The job is done!',
      notReleased: 'Could not mark the job as done — please try again or contact support.',
      reason: 'Requester initiated dispute',
      disputed: 'Dispute opened. Support will contact you.',
      notDisputed: 'Could not open dispute — try again.',
    },
    onClose,
  );
  // `busyId` is set after the confirmation, so the buttons are not busy while the question is
  // open.
  const isBusy = moves.busyId !== null;
  // The other side may dispute it, and support decide, while this stands open.
  const part = [useOutdated(keyOf('bookings', booking.client_id ?? '')), useReturns()].join(' ');
  const read = async () => (await EscrowService.getBookingStatus(booking.id)) ?? undefined;
  // Until the read has a value, the row passed in provides the status, so there is something to
  // show from the first render.
  const { status } = useRead(booking.id, read, part).value ?? booking;
  const isHeld = status === 'escrow_held';
  // Agreed and completed bookings get the success colour and, while `paid_at` is null, the payment
  // note. A disputed or unpaid one gets the warning colour and no note, since it may not be owed.
  const isOwed = isHeld || status === 'completed';
  const color = isOwed ? roles.success : roles.warning;
  const ink = roles.softInk(color);
  return (
    <Sheet title="Proof of Arrival" onClose={onClose} maxHeight={0.9}>
      <View style={styles.body}>
        <View style={[styles.panel, { backgroundColor: roles.soft(color), borderColor: alpha(color, 0.4) }]}>
          <Icon name="shield" size={24} color={ink} />
          <View style={styles.words}>
            <Text variant="row" color={ink}>
              {isHeld ? 'Agreed' : statusText(status)}
            </Text>
            <Text variant="cardBody">
              {isHeld
                ? `${price} is the agreed price.`
                : status === 'disputed'
                  ? 'Support decides.'
                  : status === 'unpaid'
                    ? 'It stays unpaid.'
                    : price}
            </Text>
            {!booking.paid_at && isOwed && <Text variant="caption">{NO_PAYMENT}</Text>}
          </View>
        </View>
        <BookingRoute job={booking} />
        <Text variant="caption" center>
          Come back to it at any time: it stands in your bookings.
        </Text>
        {isHeld && (
          <>
            <Button
              kind="soft"
              color={roles.success}
              icon="check-circle"
              label="Cargo Received ✓"
              busy={isBusy}
              disabled={isOffline}
              onPress={() => void moves.release(booking)}
            />
            <Button
              kind="dangerSoft"
              icon="alert-triangle"
              label="Dispute"
              disabled={isBusy || isOffline}
              onPress={() => void moves.dispute(booking)}
            />
          </>
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  body: { gap: 16, paddingBottom: SPACING.lg },
  panel: {
    flexDirection: 'row',
    gap: ROW_GAP,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
});
