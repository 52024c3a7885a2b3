/*
 * Lists the bookings held by the wallet and lets the person release, dispute or review each one. A
 * successful action is patched into the wallet's list through one helper, which reloads when the
 * patch is not accepted. Releasing a job leads straight into the review dialog for that booking.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { tell } from '../../core/tell';
import type { ServiceBooking } from '../../data/economy/escrowService';
import { ROW_GAP } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { BookingRow } from '../bookings/BookingRow';
import { isOpen, NO_PAYMENT } from '../bookings/booking';
import { ReviewModal } from '../bookings/ReviewModal';
import { useBookingMoves } from '../bookings/useBookingMoves';
import type { OfWallet } from './useWallet';

/**
 * Handed to useBookingMoves, which gets its wording for both outcomes of a release and a dispute
 * from here.
 */
const WORDS = {
  release: 'Job done ✓',
  released: 'The job is done!',
  notReleased: 'Could not mark the job as done',
  reason: 'Dispute from wallet history',
  disputed: 'Dispute opened',
  notDisputed: 'Could not open dispute',
};

/** The jobs that the person booked or does: what waits for somebody stands first. */
export function Gigs({ wallet }: OfWallet) {
  const { state, value, reload, change } = wallet.bookings;
  // Merges just the changed fields into the matching booking and leaves the others as they are. A
  // falsy result from change means the patch did not take, and the list is loaded again instead.
  const note = (id: string, now: Partial<ServiceBooking>) =>
    change((all) => all.map((one) => (one.id === id ? { ...one, ...now } : one))) || reload();
  const { busyId, release, dispute } = useBookingMoves(WORDS, (id, status) => note(id, { status }));
  // Holds the booking as it was when the dialog was opened, and null keeps the dialog without one.
  // Later patches to the list do not reach this copy.
  const [reviewed, setReviewed] = useState<ServiceBooking | null>(null);
  // The review is offered only after release reports success; otherwise the row stays and no
  // dialog opens.
  const releaseAndAsk = async (booking: ServiceBooking) => {
    if (await release(booking)) setReviewed(booking);
  };
  // Both filters use the same test, so each booking lands in exactly one group and keeps its order
  // within it. A settled, B open, C open is shown as B, C, A.
  const waiting = value?.filter(isOpen) ?? [];
  const settled = value?.filter((one) => !isOpen(one)) ?? [];
  return (
    <View style={styles.page}>
      <Text variant="over">Recent gigs</Text>
      {value?.some(({ paid_at }) => !paid_at) && <Text variant="caption">{NO_PAYMENT}</Text>}
      <ListStates
        state={state}
        label="Your gigs are"
        onRetry={reload}
        empty={<EmptyState icon="wallet-outline" material title="No gigs yet" />}
      >
        {[...waiting, ...settled].map((booking) => (
          <BookingRow
            key={booking.id}
            booking={booking}
            userId={wallet.userId}
            busy={busyId === booking.id}
            onRelease={() => void releaseAndAsk(booking)}
            onDispute={() => void dispute(booking)}
            onReview={() => setReviewed(booking)}
          />
        ))}
      </ListStates>
      <ReviewModal
        booking={reviewed}
        onClose={() => setReviewed(null)}
        onReviewSubmitted={() => {
          // Patches is_reviewed alone: writing back the whole held booking would undo the status
          // that a release has set since.
          if (reviewed) note(reviewed.id, { is_reviewed: true });
          tell('Review shared with the kingdom!', 'success');
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { gap: ROW_GAP } });
