/*
 * Gives a screen two ways to end a held booking, release and dispute, plus the id of the booking
 * being written. Both follow the same path: confirmation, then `run`, then a toast. `run` performs
 * the write, settles which status is stored and passes it to `onStatusChange`. The caller gets
 * true only if the stored status is the one the action aimed for.
 */
import { useState } from 'react';
import { showToast } from '../../core/toast';
import { EscrowService, type ServiceBooking } from '../../data/economy/escrowService';
import { invalidate } from '../../data/kit/invalidate';
import { useAuth } from '../../shell/session/useAuth';
import { showConfirm } from '../../ui/overlay/prompts';

type ActionableBooking = Pick<ServiceBooking, 'id' | 'provider_id' | 'amount_cents'>;

export interface BookingActionTexts {
  /** Label of the button and of its confirmation. */
  release: string;
  released: string;
  notReleased: string;
  /** Reason of the dispute, shown to support. */
  reason: string;
  disputed: string;
  notDisputed: string;
}

/** Messages for bookings that the other user, support or another device has already ended. */
const ENDED_STATUS_TEXTS: Partial<Record<string, string>> = {
  completed: 'This job is marked as done already.',
  disputed: 'This booking is disputed. Support will decide.',
  unpaid: 'This booking stays unpaid.',
};

/**
 * Marks a booking as done or opens a dispute, after a confirmation. `onStatusChange` receives the stored
 * status, also after a lost response.
 */
export function useBookingActions(
  texts: BookingActionTexts,
  onStatusChange: (bookingId: string, status: string) => void,
) {
  const userId = useAuth().user?.id;
  const [busyId, setBusyId] = useState<string | null>(null);

  /** Runs the action and returns the stored status. */
  async function run(booking: ActionableBooking, newStatus: string, write: () => Promise<boolean>) {
    setBusyId(booking.id);
    const isDone = await write();
    // A false result doesn't prove that nothing was stored, so the status is read back. If a
    // release was stored but its response got lost, this yields "completed" and the user still
    // sees the success toast.
    const status = isDone ? newStatus : await EscrowService.statusOf(booking.id);
    setBusyId(null);
    // A status that is unknown or still "escrow_held" leaves the cache and the caller's list
    // alone. Any other one is passed on, even if it isn't `newStatus`.
    if (status && status !== 'escrow_held') {
      invalidate('booking', { providerId: booking.provider_id });
      onStatusChange(booking.id, status);
    }
    return status;
  }

  function showOutcomeToast(status: string | undefined, failed: string) {
    // Without a text for the status, as for undefined or "escrow_held", the action simply failed
    // and the toast is an error.
    const endedText = status && ENDED_STATUS_TEXTS[status];
    showToast(endedText || failed, endedText ? 'warning' : 'error');
  }

  return {
    busyId,

    async release(booking: ActionableBooking) {
      const isConfirmed = await showConfirm({
        title: 'Is the job done?',
        message: 'This can’t be undone.',
        action: texts.release,
      });
      // Copied to a constant so that the null check below still holds inside the callback given to
      // `run`.
      const { provider_id } = booking;
      if (!isConfirmed || !provider_id) return false;
      const status = await run(booking, 'completed', () =>
        EscrowService.releaseToProvider(booking.id, provider_id),
      );
      if (status === 'completed') showToast(texts.released, 'success');
      else showOutcomeToast(status, texts.notReleased);
      return status === 'completed';
    },

    async dispute(booking: ActionableBooking) {
      const isConfirmed = await showConfirm({
        title: 'Open a dispute?',
        message: 'Support decides who is right.',
        action: 'Dispute',
        danger: true,
      });
      if (!isConfirmed) return false;
      const status = await run(booking, 'disputed', async () => {
        // Avoids disputing a booking that has ended meanwhile. Returning false makes `run` read
        // the status again, so a "completed" booking leads to the matching warning. An unreadable
        // status doesn't block the dispute.
        const storedStatus = await EscrowService.statusOf(booking.id);
        if (storedStatus && storedStatus !== 'escrow_held') return false;
        return EscrowService.initiateDispute(booking.id, texts.reason, userId);
      });
      if (status === 'disputed') showToast(texts.disputed, 'warning');
      else showOutcomeToast(status, texts.notDisputed);
      return status === 'disputed';
    },
  };
}
