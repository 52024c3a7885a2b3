import { backendClient } from '../../core/backend/backendClient';
import { callRead, callStore, isDuplicateId, refusalText } from '../../core/backend/requests';
import { log } from '../../core/log';
import type { Row } from '../records';

interface BookingParty {
  id: string;
  username: string;
  avatar_url: string | null;
}

/** A booking as both parties see it. A party is null if the account is gone or has blocked the viewer. */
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
  /** Client-generated and reused until the response is clear, so retries don't create duplicates. */
  id: string;
  requester_id: string;
  provider_id: string;
  service_node_id: string;
  /** Service type shown to the client. The backend rejects the booking if it has changed. */
  service_type: string | null;
  cargo_type: string;
  origin_address?: string;
  destination_address?: string;
  pickup_address?: string;
  dropoff_address?: string;
  scheduled_at: string;
  /** Price shown to the client. The backend rejects the booking if it has changed. */
  amount_cents: number;
}

export type LockFundsResult =
  | { booking: Row<'service_bookings'> }
  /** Rejected by the backend, with the current price or service type if that is the reason. */
  | { refusal: string; amount_cents?: number; service_type?: string }
  /** No clear response: the booking may be stored. Retry with the same ID. */
  | null;

/**
 * Creates, releases and disputes bookings. On release, the backend pays, rates and rewards the provider in
 * one transaction.
 */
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

  /** Returns true if the booking is released, also by an earlier attempt whose response was lost. */
  async releaseToProvider(bookingId: string, providerId: string): Promise<boolean> {
    const { data } = await callStore('EscrowService:releaseToProvider', () =>
      backendClient
        .from('service_bookings')
        .update({ status: 'completed' })
        .eq('id', bookingId)
        .eq('provider_id', providerId)
        .select('status'),
    );
    return data?.[0]?.status === 'completed';
  },

  /** Stores the complaint and marks the booking as disputed in one transaction. */
  async initiateDispute(bookingId: string, reason: string, callerId: string | null | undefined) {
    if (!callerId) {
      log.error('EscrowService:initiateDispute', 'callerId required');
      return false;
    }
    const { data: status } = await callStore('EscrowService:initiateDispute', () =>
      backendClient.rpc('dispute_booking', { p_booking_id: bookingId, p_reason: reason }),
    );
    return status === 'disputed';
  },

  /**
   * Returns the status. Uses `my_bookings`, because providers can't read the row after the client has blocked
   * them.
   */
  async statusOf(bookingId: string) {
    const row = await callRead('EscrowService:statusOf', () =>
      backendClient.rpc('my_bookings').select('id, status').eq('id', bookingId).maybeSingle(),
    );
    return row?.status;
  },

  /** Returns the stored booking for its client; null if it doesn't exist or the request fails. */
  getBookingStatus: (bookingId: string) =>
    callRead(
      'EscrowService:getBookingStatus',
      () => backendClient.from('service_bookings').select('*').eq('id', bookingId).maybeSingle(),
      { fallback: null },
    ),

  /** Returns the signed-in user's bookings, newest first; undefined if the request fails. */
  async getUserBookings(userId: string | null | undefined): Promise<ServiceBooking[] | undefined> {
    if (!userId) return [];
    const rows = await callRead('EscrowService:getUserBookings', () => backendClient.rpc('my_bookings'));
    return rows as unknown as ServiceBooking[] | undefined;
  },
};
