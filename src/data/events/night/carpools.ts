import { backendClient } from '../../../core/backend/backendClient';
import { callRead, writeWithRetry } from '../../../core/backend/requests';
import { withSoftTimeout } from '../../../core/withTimeout';
import { hasRow } from '../../kit/hasRow';
import { insertOnce } from '../../kit/insertOnce';
import type { WithAuthorCard } from '../../people/personCard';
import type { Insert, Row, RpcResult } from '../../records';

export const REQUEST_STATUS = ['pending', 'accepted', 'declined'] as const;
export type SeatRequestStatus = (typeof REQUEST_STATUS)[number];

type CarpoolRow = WithAuthorCard<RpcResult<'event_lifts'>[number]>;

/** A lift to an event, and what became of the viewer's own request for a seat. */
export type CarpoolOffer = Omit<
  CarpoolRow,
  'my_request_status' | 'departure_time' | 'return_time' | 'note'
> & {
  my_request_status: SeatRequestStatus | null;
  departure_time: string | null;
  return_time: string | null;
  note: string | null;
};

/** Somebody who asks the driver for a seat. */
export type SeatRequest = Omit<WithAuthorCard<RpcResult<'lift_requests'>[number]>, 'status'> & {
  status: SeatRequestStatus;
};

const TAMSEL_COLUMNS =
  'id, driver_name, origin, destination, departure_time, price_per_seat, currency, available_seats, total_seats';

/** Who takes whom along to an event, and home again. */
export const Carpools = {
  /** The newest first. */
  fetch: (eventId: string) =>
    callRead('Lifts.fetch', () => backendClient.rpc('event_lifts', { p_event_id: eventId })) as Promise<
      CarpoolOffer[] | undefined
    >,

  offer: (offer: Insert<'event_carpools'> & { id: string }) =>
    writeWithRetry('Carpool.post', () => insertOnce('event_carpools', offer), {
      throwsRefusal: true,
      hasDeadline: true,
    }),

  /** The driver cancels their own lift; the database notifies its riders. */
  cancel: (carpoolId: string) =>
    writeWithRetry('Lifts.cancel', () => backendClient.from('event_carpools').delete().eq('id', carpoolId)),

  /** One that was asked for before, and whose answer got lost, is asked for. Undefined when nobody can say. */
  async request(request: Pick<Row<'event_carpool_requests'>, 'id' | 'carpool_id' | 'rider_id' | 'event_id'>) {
    const { id, carpool_id, rider_id } = request;
    const isStored = await writeWithRetry(
      'Carpool.request',
      () => backendClient.from('event_carpool_requests').insert(request),
      { newId: id, throwsRefusal: true, hasDeadline: true },
    );
    if (isStored) return true;
    return withSoftTimeout(hasRow('Lifts.request', 'event_carpool_requests', { carpool_id, rider_id }));
  },

  /** Who asks for a seat in the viewer's own lift: first those who wait. */
  requests: (carpoolId: string) =>
    callRead('Lifts.requests', () =>
      backendClient.rpc('lift_requests', { p_carpool_id: carpoolId }),
    ) as Promise<SeatRequest[] | undefined>,

  answer: (requestId: string, driverId: string, answer: 'accepted' | 'declined') =>
    writeWithRetry(
      'Lifts.answer',
      () =>
        backendClient.rpc(answer === 'accepted' ? 'accept_carpool_request' : 'decline_carpool_request', {
          p_request_id: requestId,
          p_driver_id: driverId,
        }),
      { throwsRefusal: true },
    ),

  /** What the sibling service still has seats for. */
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
