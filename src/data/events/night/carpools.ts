import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore, callWrite } from '../../../core/backend/requests';
import { withSoftTimeout } from '../../../core/withTimeout';
import { hasRow } from '../../kit/hasRow';
import { insertOnce } from '../../kit/insertOnce';
import type { WithAuthorCard } from '../../people/personCard';
import type { Insert, Row, RpcResult } from '../../records';

export const REQUEST_STATUS = ['pending', 'accepted', 'declined'] as const;
export type SeatRequestStatus = (typeof REQUEST_STATUS)[number];

type CarpoolRow = WithAuthorCard<RpcResult<'event_lifts'>[number]>;

/** A carpool to an event, with the status of the viewer's own seat request. */
export type CarpoolOffer = Omit<
  CarpoolRow,
  'my_request_status' | 'departure_time' | 'return_time' | 'note'
> & {
  my_request_status: SeatRequestStatus | null;
  departure_time: string | null;
  return_time: string | null;
  note: string | null;
};

/** A rider's request for a seat, as the driver sees it. */
export type SeatRequest = Omit<WithAuthorCard<RpcResult<'lift_requests'>[number]>, 'status'> & {
  status: SeatRequestStatus;
};

const TAMSEL_COLUMNS =
  'id, driver_name, origin, destination, departure_time, price_per_seat, currency, available_seats, total_seats';

/** Carpools to an event and back. */
export const Carpools = {
  /** Returns the carpools, newest first. */
  fetch: (eventId: string) =>
    callRead('Lifts.fetch', () => backendClient.rpc('event_lifts', { p_event_id: eventId })) as Promise<
      CarpoolOffer[] | undefined
    >,

  offer: (offer: Insert<'event_carpools'> & { id: string }) =>
    callStore('Carpool.post', () => insertOnce('event_carpools', offer)),

  /** Cancels the driver's own carpool; the database notifies its riders. */
  cancel: (carpoolId: string) =>
    callWrite('Lifts.cancel', () => backendClient.from('event_carpools').delete().eq('id', carpoolId)),

  /** Requests a seat. The result is also "stored" if an earlier attempt was. */
  async request(request: Pick<Row<'event_carpool_requests'>, 'id' | 'carpool_id' | 'rider_id' | 'event_id'>) {
    const { id, carpool_id, rider_id } = request;
    const result = await callStore(
      'Carpool.request',
      () => backendClient.from('event_carpool_requests').insert(request),
      { newId: id },
    );
    if (result.isStored || result.reason) return result;
    const match = { carpool_id, rider_id };
    return { isStored: await withSoftTimeout(hasRow('Lifts.request', 'event_carpool_requests', match)) };
  },

  /** Returns the seat requests for the viewer's carpool, pending ones first. */
  requests: (carpoolId: string) =>
    callRead('Lifts.requests', () =>
      backendClient.rpc('lift_requests', { p_carpool_id: carpoolId }),
    ) as Promise<SeatRequest[] | undefined>,

  answer: (requestId: string, driverId: string, answer: 'accepted' | 'declined') =>
    callStore('Lifts.answer', () =>
      backendClient.rpc(answer === 'accepted' ? 'accept_carpool_request' : 'decline_carpool_request', {
        p_request_id: requestId,
        p_driver_id: driverId,
      }),
    ),

  /** Returns offers of the partner service that have free seats. */
  fetchTamsel: (eventId: string) =>
    callRead('Lifts.fetchTamsel', () =>
      backendClient
        .from('tam_lift_clubs')
        .select(TAMSEL_COLUMNS)
        .eq('event_id', eventId)
        .gt('available_seats', 0)
        .order('created_at', { ascending: false }),
    ),
};

export type LiftClubOffer = NonNullable<Awaited<ReturnType<typeof Carpools.fetchTamsel>>>[number];
