import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { invalidate } from '../kit/invalidate';
import type { ServiceBooking } from './escrowService';

/**
 * Stores one review per booking, replacing an earlier one. The database updates the provider's trust score.
 */
export async function submitReview(
  { id, provider_id }: Pick<ServiceBooking, 'id' | 'provider_id'>,
  rating: number,
  comment: string,
) {
  const isStored = await callWrite(`ReviewModal.submit:${id}`, () =>
    backendClient.rpc('submit_service_review', {
      p_booking_id: id,
      p_rating: rating,
      p_comment: comment,
    }),
  );
  if (isStored) invalidate('booking', { providerId: provider_id });
  return isStored;
}
