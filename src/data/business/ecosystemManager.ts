import { backendClient } from '../../core/backend/backendClient';
import { writeWithRetry } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';

/** Businesses that work together. */
export const EcosystemManager = {
  /** The request gets its id from the device, so that a second attempt stores no second one. */
  requestPartnership: (businessId: string, partnerId: string, type = 'collaboration', id = newId()) =>
    writeWithRetry(
      'EcosystemManager.requestPartnership',
      () =>
        backendClient.from('business_partnerships').insert({
          id,
          business_id: businessId,
          partner_id: partnerId,
          status: 'pending',
          partnership_type: type,
        }),
      { newId: id },
    ),
};
