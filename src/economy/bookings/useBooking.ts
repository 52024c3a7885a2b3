import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { tell } from '../../core/tell';
import { localDay } from '../../core/time/time';
import { type BookingRequest, EscrowService } from '../../data/economy/escrowService';
import type { ServiceNode } from '../../data/economy/market';
import { forgetId, keptId, unanswered } from '../../data/kit/keptId';
import type { Row } from '../../data/records';
import { useCurrency } from '../../device/useCurrency';
import { estimateOf } from './booking';

export const CARGO_TYPES = ['Furniture', 'Appliances', 'Boxes', 'Mixed'] as const;

export interface Job {
  cargo: (typeof CARGO_TYPES)[number];
  pickup: string;
  dropoff: string;
  when: string;
}

type Asked = Omit<BookingRequest, 'id'>;

const isSame = (booking: Row<'service_bookings'>, job: Asked) =>
  booking.pickup_address === job.pickup_address &&
  booking.dropoff_address === job.dropoff_address &&
  booking.scheduled_at === job.scheduled_at &&
  booking.cargo_type === job.cargo_type;

const sendingTo = (userId: string, offerId = '') => `booking ${userId} ${offerId}`;

/** A booking of somebody else that had arrived, though the client read that it failed: they come too. */
async function findArrived(userId: string, offerId: string) {
  for (const { what, id } of await unanswered(sendingTo(userId))) {
    const stored = id && what !== sendingTo(userId, offerId) && (await EscrowService.getBookingStatus(id));
    if (!stored) continue;
    await forgetId(what);
    if (stored.status === 'escrow_held') return stored;
  }
}

/** Books a provider: once, whatever answer got lost and however often it is tapped. */
export function useBooking(provider: ServiceNode, userId: string, onRefused?: () => void) {
  /** What the client was told: a refusal names something else, and a list that is read again changes nothing. */
  const [price, setPrice] = useState(() => estimateOf(provider));
  const [type, setType] = useState(provider.service_type);
  const [booking, setBooking] = useState<Row<'service_bookings'> | null>(null);
  const [isLocking, startLocking, endLocking] = useBusy();
  const money = useCurrency().format;
  const sending = sendingTo(userId, provider.id);

  async function send(job: Asked) {
    const answer = await EscrowService.lockFunds({ id: await keptId(sending), ...job });
    if (answer) await forgetId(sending);
    return answer;
  }

  async function lock({ cargo, pickup, dropoff, when }: Job) {
    const [from, to, at] = [pickup.trim(), dropoff.trim(), when.trim()];
    if (!from || !to || !at) return tell('Please fill in all fields', 'warning');
    // Around New Year the old one is typed soon, and nobody would come.
    const [day] = /^\d{4}-\d\d-\d\d/.exec(at) ?? [];
    if (day && day < localDay()) return tell('This day has passed. Check the year.', 'warning');
    if (!startLocking()) return;
    const arrived = await findArrived(userId, provider.id);
    if (arrived) {
      endLocking();
      return tell(
        `Your booking of @${arrived.provider_name} had arrived after all. Nobody else is booked yet.`,
        'warning',
      );
    }
    const job: Asked = {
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
    let answer = await send(job);
    // An earlier try had arrived and has come to its end since: this is another job.
    if (answer && 'booking' in answer && answer.booking.status !== 'escrow_held') answer = await send(job);
    endLocking();
    if (!answer) return tell('Booking failed — please check your connection and try again.', 'error');
    if ('refusal' in answer) {
      onRefused?.();
      if (answer.service_type) setType(answer.service_type);
      if (answer.amount_cents === undefined) return tell(answer.refusal, 'error');
      const now = answer.amount_cents / 100;
      setPrice(now);
      return tell(`The price is now ${money(now)}. Nothing was booked yet.`, 'warning');
    }
    setBooking(answer.booking);
    if (isSame(answer.booking, job)) tell('Booked!', 'success');
    else tell('Your first try had arrived: this is what you booked.', 'info');
  }

  return { price, type, booking, isLocking, lock };
}
