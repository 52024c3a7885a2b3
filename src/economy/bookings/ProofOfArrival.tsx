import { StyleSheet, View } from 'react-native';
import type { Row } from '../../data/records';
import { useIsOffline } from '../../device/useIsOffline';
import { alpha, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { BookingRoute } from './BookingRoute';
import { NO_PAYMENT, priceOf } from './booking';
import { useBookingMoves } from './useBookingMoves';

interface Props {
  booking: Row<'service_bookings'>;
  /** Who does the job. */
  name: string;
  onClose: () => void;
}

/** What was just booked: the client ends it here, or later among their bookings. */
export function ProofOfArrival({ booking, name, onClose }: Props) {
  const roles = useRoles();
  const isOffline = useIsOffline();
  const price = priceOf(booking);
  const moves = useBookingMoves(
    {
      release: 'Cargo Received ✓',
      released: `${price} released to ${name}!`,
      notReleased: 'Release failed — please try again or contact support.',
      reason: 'Requester initiated dispute',
      disputed: 'Dispute opened. Support will contact you.',
      notDisputed: 'Could not open dispute — try again.',
    },
    onClose,
  );
  const isBusy = moves.busyId !== null;
  const ink = roles.softInk(roles.success);
  return (
    <Sheet title="Proof of Arrival" onClose={onClose} maxHeight={0.9}>
      <View style={styles.body}>
        <View
          style={[
            styles.panel,
            { backgroundColor: roles.soft(roles.success), borderColor: alpha(roles.success, 0.4) },
          ]}
        >
          <Icon name="shield" size={24} color={ink} />
          <View style={styles.words}>
            <Text variant="row" color={ink}>
              Escrow Active
            </Text>
            <Text variant="cardBody">{price} is held securely. Release only when satisfied.</Text>
            {!booking.paid_at && <Text variant="caption">{NO_PAYMENT}</Text>}
          </View>
        </View>
        <BookingRoute job={booking} />
        <Text variant="caption" center>
          Come back to it at any time: it stands in your bookings.
        </Text>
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
