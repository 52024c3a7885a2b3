import { backendClient } from '../../core/backend/backendClient';
import { callWrite } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';

/** Businesses that work together. */
export const EcosystemManager = {
  requestPartnership(businessId: string, partnerId: string, type = 'collaboration'): Promise<boolean> {
    const id = newId();
    return callWrite(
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
    );
  },
};
