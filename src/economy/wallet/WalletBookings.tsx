/*
 * Shows the user's bookings from the shared wallet state, together with the actions on them.
 * Results of a release, dispute or review go back into that state as small patches, with a reload
 * as the fallback. A completed release opens the review dialog, which can also be opened from a
 * row.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showToast } from '../../core/toast';
import type { ServiceBooking } from '../../data/economy/escrowService';
import { ROW_GAP } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { BookingRow } from '../bookings/BookingRow';
import { NO_PAYMENT_NOTE, needsAction } from '../bookings/bookingText';
import { ReviewModal } from '../bookings/ReviewModal';
import { useBookingActions } from '../bookings/useBookingActions';
import type { WalletSectionProps } from './useWallet';

/**
 * Wording for useBookingActions; 'reason' is the one entry that describes the dispute itself and
 * not a label or an outcome.
 */
const ACTION_TEXTS = {
  release: 'Job done ✓',
  released: 'The job is done!',
  notReleased: 'Could not mark the job as done',
  reason: 'Dispute from wallet history',
  disputed: 'Dispute opened',
  notDisputed: 'Could not open dispute',
};

/** The user's bookings as client and provider; those that need an action come first. */
export function WalletBookings({ wallet }: WalletSectionProps) {
  const { state, value, reload, change } = wallet.bookings;
  // Builds a new array and a new object for the changed booking, leaving the existing ones
  // untouched. When change returns something falsy, the || branch fetches the list again, so the
  // result of the action still shows up.
  const note = (id: string, now: Partial<ServiceBooking>) =>
    change((all) => all.map((booking) => (booking.id === id ? { ...booking, ...now } : booking))) || reload();
  const { busyId, release, dispute } = useBookingActions(ACTION_TEXTS, (id, status) => note(id, { status }));
  // A copy of the booking under review, or null for none. It is set from the row or after a
  // release and cleared on closing.
  const [reviewed, setReviewed] = useState<ServiceBooking | null>(null);
  // Waits for release to report success, so a failed release does not ask for a review of
  // unfinished work.
  const releaseAndAsk = async (booking: ServiceBooking) => {
    if (await release(booking)) setReviewed(booking);
  };
  // The two lists are complementary and filter keeps the order, so nothing is lost or shown twice.
  // For closed A, open B, closed C the rows are B, A, C. Without a loaded value both are empty.
  const openBookings = value?.filter(needsAction) ?? [];
  const closedBookings = value?.filter((booking) => !needsAction(booking)) ?? [];
  return (
    <View style={styles.page}>
      <Text variant="over">Recent bookings</Text>
      {value?.some(({ paid_at }) => !paid_at) && <Text variant="caption">{NO_PAYMENT_NOTE}</Text>}
      <ListStates
        state={state}
        label="Your bookings are"
        onRetry={reload}
        empty={<EmptyState icon="wallet-outline" material title="No bookings yet" />}
      >
        {[...openBookings, ...closedBookings].map((booking) => (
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
          // The check narrows the nullable state for TypeScript. Sending just the flag leaves a
          // status changed by the release in place.
          if (reviewed) note(reviewed.id, { is_reviewed: true });
          showToast('Review sent.', 'success');
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { gap: ROW_GAP } });
