import { StyleSheet, View } from 'react-native';
import { EscrowService } from '../../data/economy/escrowService';
import { queryKey } from '../../data/kit/cacheKeys';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import type { Row } from '../../data/records';
import { useIsOffline } from '../../device/network/useIsOffline';
import { useCurrency } from '../../device/useCurrency';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { useResumeCount } from '../../ui/useResumeCount';
import { BookingDetails } from './BookingDetails';
import { bookingPriceText, bookingStatusText, NO_PAYMENT_NOTE } from './bookingText';
import { useBookingActions } from './useBookingActions';

interface Props {
  booking: Row<'service_bookings'>;
  onClose: () => void;
}

/** Confirmation of a new booking; the client can mark it as done here or in the wallet. */
export function BookingConfirmation({ booking, onClose }: Props) {
  const colors = useColors();
  const isOffline = useIsOffline();
  const price = bookingPriceText(booking, useCurrency().format);
  const moves = useBookingActions(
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
  const isBusy = moves.busyId !== null;
  // Refetch: the provider may dispute the booking while this is open.
  const refetchKey = [useCacheRevision(queryKey('bookings', booking.client_id ?? '')), useResumeCount()].join(
    ' ',
  );
  const read = async () => (await EscrowService.getBookingStatus(booking.id)) ?? undefined;
  const { status } = useRead(booking.id, read, refetchKey).value ?? booking;
  const isInEscrow = status === 'escrow_held';
  const isPaymentDue = isInEscrow || status === 'completed';
  const color = isPaymentDue ? colors.success : colors.warning;
  const ink = colors.softInk(color);
  return (
    <Sheet title="Proof of Arrival" onClose={onClose} maxHeight={0.9}>
      <View style={styles.body}>
        <View style={[styles.panel, { backgroundColor: colors.soft(color), borderColor: alpha(color, 0.4) }]}>
          <Icon name="shield" size={24} color={ink} />
          <View style={styles.words}>
            <Text variant="row" color={ink}>
              {isInEscrow ? 'Agreed' : bookingStatusText(status)}
            </Text>
            <Text variant="cardBody">
              {isInEscrow
                ? `${price} is the agreed price.`
                : status === 'disputed'
                  ? 'Support decides.'
                  : status === 'unpaid'
                    ? 'It stays unpaid.'
                    : price}
            </Text>
            {!booking.paid_at && isPaymentDue && <Text variant="caption">{NO_PAYMENT_NOTE}</Text>}
          </View>
        </View>
        <BookingDetails job={booking} />
        <Text variant="caption" center>
          You can find it in your bookings at any time.
        </Text>
        {isInEscrow && (
          <>
            <Button
              kind="soft"
              color={colors.success}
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
