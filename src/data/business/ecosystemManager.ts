import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';

/** Manages partnerships between businesses. */
export const EcosystemManager = {
  /** Uses a client-generated ID, so a retry doesn't create a second request. */
  requestPartnership: (businessId: string, partnerId: string, type = 'collaboration', id = newId()) =>
    callWrite(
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
