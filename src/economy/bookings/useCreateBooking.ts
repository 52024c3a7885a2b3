/*
 * Turns the booking form into one stored booking, even when responses get lost. `lock` validates
 * the input, looks for an unconfirmed booking with another offer, then sends the request under an
 * id that is kept until a response arrives. The response is either a booking, which may stem from
 * an earlier try, or a refusal, which can update the price and service type for the next attempt.
 */
import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { localDay } from '../../core/time/time';
import { showToast } from '../../core/toast';
import { type BookingRequest, EscrowService } from '../../data/economy/escrowService';
import type { ServiceNode } from '../../data/economy/market';
import { clearIdempotencyId, getIdempotencyId, listPendingRequests } from '../../data/kit/idempotencyId';
import type { Row } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { estimatedPriceOf } from './bookingText';

export const CARGO_TYPES = ['Furniture', 'Appliances', 'Boxes', 'Mixed'] as const;

export interface BookingForm {
  cargo: (typeof CARGO_TYPES)[number];
  pickup: string;
  dropoff: string;
  when: string;
}

type NewBooking = Omit<BookingRequest, 'id'>;

/**
 * Compares what the client typed or picked, leaving out price and service type.
 */
const isSameJob = (booking: Row<'service_bookings'>, job: NewBooking) =>
  booking.pickup_address === job.pickup_address &&
  booking.dropoff_address === job.dropoff_address &&
  booking.scheduled_at === job.scheduled_at &&
  booking.cargo_type === job.cargo_type;

/**
 * Without an offer this gives the start shared by all keys of the user, such as "booking u1 ". The
 * space after the id keeps it from also being the start of the keys of "u12".
 */
const bookingRequestKey = (userId: string, offerId = '') => `booking ${userId} ${offerId}`;

/**
 * Finds an earlier booking that was stored although its response was lost, so that the user doesn't book two
 * providers.
 */
async function findUnconfirmedBooking(userId: string, offerId: string) {
  for (const { what, id } of await listPendingRequests(bookingRequestKey(userId))) {
    // The key of the current offer is skipped, because `send` repeats that request under its kept
    // id. An id without a stored booking stays pending.
    const storedBooking =
      id && what !== bookingRequestKey(userId, offerId) && (await EscrowService.getBookingStatus(id));
    if (!storedBooking) continue;
    // Cleared for ended bookings too, so each is looked up only until it is found; only one still
    // held stops the new booking.
    await clearIdempotencyId(what);
    if (storedBooking.status === 'escrow_held') return storedBooking;
  }
}

/** Books a provider exactly once, despite lost responses and double taps. */
export function useCreateBooking(provider: ServiceNode, userId: string, onRefused?: () => void) {
  /**
   * Price shown to the client. It changes only if the backend refuses the booking and names a new price, not
   * when the list is refetched.
   */
  const [price, setPrice] = useState(() => estimatedPriceOf(provider));
  const [type, setType] = useState(provider.service_type);
  const [booking, setBooking] = useState<Row<'service_bookings'> | null>(null);
  const [isLocking, startLocking, endLocking] = useBusy();
  const money = useCurrency().format;
  const requestKey = bookingRequestKey(userId, provider.id);

  async function send(job: NewBooking) {
    const response = await EscrowService.lockFunds({ id: await getIdempotencyId(requestKey), ...job });
    // A refusal counts as a response too, so the next attempt gets a new id. Only a missing
    // response keeps the old one.
    if (response) await clearIdempotencyId(requestKey);
    return response;
  }

  async function lock({ cargo, pickup, dropoff, when }: BookingForm) {
    const [from, to, at] = [pickup.trim(), dropoff.trim(), when.trim()];
    if (!from || !to || !at) return showToast('Please fill in all fields', 'warning');
    // Catch dates with last year's number, a common typo in January.
    const [day] = /^\d{4}-\d\d-\d\d/.exec(at) ?? [];
    // Year-first dates with leading zeros sort correctly as strings: "2026-01-05" is less than
    // "2027-01-05". Free text such as "Tomorrow 14:00" gives no `day` and passes.
    if (day && day < localDay()) return showToast('This day has passed. Check the year.', 'warning');
    // Follows the checks above, so their early returns can't leave the form locked. Every path
    // from here on has to call `endLocking`.
    if (!startLocking()) return;
    const unconfirmed = await findUnconfirmedBooking(userId, provider.id);
    if (unconfirmed) {
      endLocking();
      return showToast(
        `Your booking of @${unconfirmed.provider_name} went through after all. Nobody else is booked yet.`,
        'warning',
      );
    }
    const job: NewBooking = {
      requester_id: userId,
      provider_id: provider.user_id,
      service_node_id: provider.id,
      service_type: type,
      cargo_type: cargo,
      pickup_address: from,
      dropoff_address: to,
      scheduled_at: at,
      amount_cents: price * 100,
    };
    // The response may describe the booking of an earlier try. By then `send` has cleared the id,
    // which is why the second call below creates a new request instead of getting the ended
    // booking again.
    let response = await send(job);
    // An earlier request created a booking that has ended since, so send a new one.
    if (response && 'booking' in response && response.booking.status !== 'escrow_held')
      response = await send(job);
    endLocking();
    if (!response) return showToast('Booking failed — please check your connection and try again.', 'error');
    if ('refusal' in response) {
      onRefused?.();
      if (response.service_type) setType(response.service_type);
      if (response.amount_cents === undefined) return showToast(response.refusal, 'error');
      // Cents to rand: 17500 becomes 175, and the next `lock` sends 17500 again. The client has to
      // tap once more, having seen the new price.
      const now = response.amount_cents / 100;
      setPrice(now);
      return showToast(`The price is now ${money(now)}. Nothing was booked yet.`, 'warning');
    }
    setBooking(response.booking);
    // A difference means that an earlier try with other input was stored, so the client is told to
    // look at what was really booked.
    if (isSameJob(response.booking, job)) showToast('Booked!', 'success');
    else showToast('Your first try went through. This is what you booked.', 'info');
  }

  return { price, type, booking, isLocking, lock };
}
