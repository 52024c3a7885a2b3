import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import { newId } from '../../core/text/ids';

/** Businesses that work together. */
export const EcosystemManager = {
  async fetchPartners(businessId: string | null | undefined) {
    if (!businessId) return [];
    return callRead(
      'EcosystemManager.fetchPartners',
      () =>
        backendClient
          .from('business_partnerships')
          .select(
            '*, partner:business_profiles!business_partnerships_partner_id_fkey(id, business_name, tagline, logo_url)',
          )
          .eq('business_id', businessId),
      [],
    );
  },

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
