import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, isDuplicateId } from '../../core/backend/requests';
import { log } from '../../core/log';
import { refusalText } from '../kit/refusal';
import type { Row } from '../records';

interface BookingParty {
  id: string;
  username: string;
  avatar_url: string | null;
}

/** A booking as both sides see it. A side is null once it has left, or blocked the viewer. */
export type ServiceBooking = Omit<
  Row<'service_bookings'>,
  | 'client_key'
  | 'client_name'
  | 'provider_name'
  | 'credited_at'
  | 'sis_release_at'
  | 'sis_release'
  | 'sis_review_at'
  | 'sis_review'
  | 'xp_at'
> & {
  is_reviewed: boolean;
  provider: BookingParty | null;
  client: BookingParty | null;
};

export interface BookingRequest {
  /** Made on the device and kept until a clear answer came: the same booking sent twice is stored once. */
  id: string;
  requester_id: string;
  provider_id: string;
  service_node_id: string;
  /** What the client was shown that they do; something else is refused. */
  service_type: string | null;
  cargo_type: string;
  origin_address?: string;
  destination_address?: string;
  pickup_address?: string;
  dropoff_address?: string;
  scheduled_at: string;
  /** The price that the client was shown; another one is refused. */
  amount_cents: number;
}

export type LockFundsResult =
  | { booking: Row<'service_bookings'> }
  /** The backend's own no; with the price or the job of now, when that is the reason. */
  | { refusal: string; amount_cents?: number; service_type?: string }
  /** No clear answer: the booking may be stored, and is sent again under the same id. */
  | null;

/** The one writer of bookings. Whatever follows a release happens in the backend, in the same moment. */
export const EscrowService = {
  async lockFunds(request: BookingRequest): Promise<LockFundsResult> {
    const { id, amount_cents } = request;
    const row = {
      id,
      client_id: request.requester_id,
      provider_id: request.provider_id,
      service_node_id: request.service_node_id,
      service_type: request.service_type,
      cargo_type: request.cargo_type,
      pickup_address: request.pickup_address || request.origin_address,
      dropoff_address: request.dropoff_address || request.destination_address,
      scheduled_at: request.scheduled_at,
      amount_cents,
    };
    let failure: unknown;
    try {
      const { data, error } = await backendClient.from('service_bookings').insert(row).select('*').single();
      if (data) return { booking: data };
      failure = error;
    } catch (error) {
      failure = error;
    }
    const refusal = refusalText(failure);
    if (refusal) {
      const { details } = failure as { details?: string | null };
      if (!details) return { refusal };
      return Number(details) >= 0
        ? { refusal, amount_cents: Number(details) }
        : { refusal, service_type: details };
    }
    if (!isDuplicateId(failure)) log.error('EscrowService:lockFunds', failure);
    const booking = await EscrowService.getBookingStatus(id);
    return booking && { booking };
  },

  /** True when the booking is released, now or by an earlier attempt whose answer was lost. */
  async releaseToProvider(bookingId: string, providerId: string): Promise<boolean> {
    const rows = await callStore('EscrowService:releaseToProvider', [
      () =>
        backendClient
          .from('service_bookings')
          .update({ status: 'completed' })
          .eq('id', bookingId)
          .eq('provider_id', providerId)
          .select('status'),
    ]);
    return rows?.[0]?.status === 'completed';
  },

  /** Files the complaint and marks the booking, in one write and once. */
  async initiateDispute(bookingId: string, reason: string, callerId: string | null | undefined) {
    if (!callerId) {
      log.error('EscrowService:initiateDispute', 'callerId required');
      return false;
    }
    const status = await callStore('EscrowService:initiateDispute', [
      () => backendClient.rpc('dispute_booking', { p_booking_id: bookingId, p_reason: reason }),
    ]);
    return status === 'disputed';
  },

  /** What has become of it, also for a provider whose client has blocked them: the row itself is closed to them. */
  async statusOf(bookingId: string) {
    const row = await callRead('EscrowService:statusOf', () =>
      backendClient.rpc('my_bookings').select('id, status').eq('id', bookingId).maybeSingle(),
    );
    return row?.status;
  },

  /** What is stored, for its client; null when that could not be read either. */
  getBookingStatus: (bookingId: string) =>
    callRead(
      'EscrowService:getBookingStatus',
      () => backendClient.from('service_bookings').select('*').eq('id', bookingId).maybeSingle(),
      null,
    ),

  /** All of the signed-in person, the newest first; undefined when they could not be read. */
  async getUserBookings(userId: string | null | undefined): Promise<ServiceBooking[] | undefined> {
    if (!userId) return [];
    const rows = await callRead('EscrowService:getUserBookings', () => backendClient.rpc('my_bookings'));
    return rows as unknown as ServiceBooking[] | undefined;
  },
};
