import { useState } from 'react';
import { tell } from '../../core/tell';
import { EscrowService, type ServiceBooking } from '../../data/economy/escrowService';
import { outdated } from '../../data/kit/outdated';
import { useAuth } from '../../shell/session/useAuth';
import { confirm } from '../../ui/overlay/ask';

type Booking = Pick<ServiceBooking, 'id' | 'provider_id' | 'amount_cents'>;

/** What the screen says of it. */
export interface MoveWords {
  /** On the button that asks, and on the one that answers. */
  release: string;
  released: string;
  notReleased: string;
  /** What support reads. */
  reason: string;
  disputed: string;
  notDisputed: string;
}

/** What this device didn't know yet: the other side, support or another device was there first. */
const ENDED: Partial<Record<string, string>> = {
  completed: 'This job is marked as done already.',
  disputed: 'This booking is disputed. Support will decide.',
  unpaid: 'This booking stays unpaid.',
};

/**
 * Ends an open booking: the client marks the job as done, either side disputes. Both ask first, and say afterwards what is stored, also when
 * the answer was lost. `onMoved` hears of every status that a booking has now.
 */
export function useBookingMoves(words: MoveWords, onMoved: (bookingId: string, status: string) => void) {
  const userId = useAuth().user?.id;
  const [busyId, setBusyId] = useState<string | null>(null);

  /** Runs one move and answers the status that is stored. */
  async function run(booking: Booking, wanted: string, write: () => Promise<boolean>) {
    setBusyId(booking.id);
    const isDone = await write();
    const status = isDone ? wanted : await EscrowService.statusOf(booking.id);
    setBusyId(null);
    if (status && status !== 'escrow_held') {
      outdated('booking', { providerId: booking.provider_id });
      onMoved(booking.id, status);
    }
    return status;
  }

  function tellEnd(status: string | undefined, failed: string) {
    const ended = status && ENDED[status];
    tell(ended || failed, ended ? 'warning' : 'error');
  }

  return {
    busyId,

    async release(booking: Booking) {
      const isSure = await confirm({
        title: 'Is the job done?',
        message: 'This can’t be undone.',
        action: words.release,
      });
      const { provider_id } = booking;
      if (!isSure || !provider_id) return false;
      const status = await run(booking, 'completed', () =>
        EscrowService.releaseToProvider(booking.id, provider_id),
      );
      if (status === 'completed') tell(words.released, 'success');
      else tellEnd(status, words.notReleased);
      return status === 'completed';
    },

    async dispute(booking: Booking) {
      const isSure = await confirm({
        title: 'Open a dispute?',
        message: 'Support decides who is right.',
        action: 'Dispute',
        danger: true,
      });
      if (!isSure) return false;
      const status = await run(booking, 'disputed', async () => {
        const stored = await EscrowService.statusOf(booking.id);
        if (stored && stored !== 'escrow_held') return false;
        return EscrowService.initiateDispute(booking.id, words.reason, userId);
      });
      if (status === 'disputed') tell(words.disputed, 'warning');
      else tellEnd(status, words.notDisputed);
      return status === 'disputed';
    },
  };
}
