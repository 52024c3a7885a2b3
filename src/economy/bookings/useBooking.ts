import { useState } from 'react';
import { money } from '../../core/money/currency';
import { tell } from '../../core/tell';
import { type BookingRequest, EscrowService } from '../../data/economy/escrowService';
import type { ServiceNode } from '../../data/economy/market';
import { forgetId, keptId } from '../../data/kit/keptId';
import type { Row } from '../../data/records';
import { estimateOf } from './booking';

export const CARGO_TYPES = ['Furniture', 'Appliances', 'Boxes', 'Mixed'] as const;

export interface Job {
  cargo: (typeof CARGO_TYPES)[number];
  pickup: string;
  dropoff: string;
  when: string;
}

const isSame = (booking: Row<'service_bookings'>, request: BookingRequest) =>
  booking.pickup_address === request.pickup_address &&
  booking.dropoff_address === request.dropoff_address &&
  booking.scheduled_at === request.scheduled_at &&
  booking.cargo_type === request.cargo_type;

/** Books a provider: once, whatever answer got lost and however often it is tapped. */
export function useBooking(provider: ServiceNode, userId: string) {
  const [price, setPrice] = useState(() => estimateOf(provider));
  const [booking, setBooking] = useState<Row<'service_bookings'> | null>(null);
  const [isLocking, setLocking] = useState(false);
  const sending = `booking ${userId} ${provider.id}`;

  async function lock({ cargo, pickup, dropoff, when }: Job) {
    const [from, to, at] = [pickup.trim(), dropoff.trim(), when.trim()];
    if (!from || !to || !at) return tell('Please fill in all fields', 'warning');
    setLocking(true);
    const request: BookingRequest = {
      id: await keptId(sending),
      requester_id: userId,
      provider_id: provider.user_id,
      service_node_id: provider.id,
      cargo_type: cargo,
      pickup_address: from,
      dropoff_address: to,
      scheduled_at: at,
      amount_cents: price * 100,
    };
    const answer = await EscrowService.lockFunds(request);
    if (answer) await forgetId(sending);
    setLocking(false);
    if (!answer) return tell('Booking failed — please check your connection and try again.', 'error');
    if ('refusal' in answer) {
      if (answer.amount_cents === undefined) return tell(answer.refusal, 'error');
      const now = answer.amount_cents / 100;
      setPrice(now);
      return tell(`The price is now ${money(now)}. Nothing was booked yet.`, 'warning');
    }
    setBooking(answer.booking);
    if (isSame(answer.booking, request)) tell('Funds locked in escrow!', 'success');
    else tell('Your first try had arrived: this is what you booked.', 'info');
  }

  return { price, booking, isLocking, lock };
}
