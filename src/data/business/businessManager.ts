import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Row } from '../records';

export type BusinessProfile = Row<'business_profiles'>;
export type AdCampaign = Row<'ad_campaigns'>;

/** The six texts that its owner writes about a business. */
export const BUSINESS_TEXT_FIELDS = [
  'business_name',
  'business_type',
  'tagline',
  'description',
  'website',
  'phone',
] as const;
export type BusinessTexts = Pick<BusinessProfile, (typeof BUSINESS_TEXT_FIELDS)[number]>;

const BUSINESS_COLUMNS = `*,
  campaigns:ad_campaigns(*),
  segments:audience_segments(*),
  partners:business_partnerships!business_partnerships_business_id_fkey(
    *, partner:business_profiles!business_partnerships_partner_id_fkey(id, business_name, tagline, logo_url))` as const;

/** The one business of a person. */
export const BusinessManager = {
  /** With its missions, crowd segments and partnerships, the newest first; null when there is none. */
  async read(userId: string) {
    return callRead('BusinessManager.read', () =>
      backendClient
        .from('business_profiles')
        .select(BUSINESS_COLUMNS)
        .eq('user_id', userId)
        .order('created_at', { referencedTable: 'campaigns', ascending: false })
        // The offers of a night are published at once: without it each pause would shuffle them.
        .order('name', { referencedTable: 'campaigns' })
        .order('created_at', { referencedTable: 'segments', ascending: false })
        .order('created_at', { referencedTable: 'partners', ascending: false })
        .maybeSingle(),
    );
  },

  /** Creates the business of the signed-in user; sent again it changes the same row. */
  open: (userId: string, texts: Partial<BusinessTexts> & Pick<BusinessTexts, 'business_name'>) =>
    callWrite('BusinessManager.open', [
      () =>
        backendClient
          .from('business_profiles')
          .upsert({ ...texts, user_id: userId }, { onConflict: 'user_id' })
          .select('id'),
    ]),

  /** Stores the changed texts only: another device may have changed the others. */
  change: async (userId: string, changes: Partial<BusinessTexts>) =>
    !Object.keys(changes).length ||
    callWrite('BusinessManager.change', [
      () => backendClient.from('business_profiles').update(changes).eq('user_id', userId).select('id'),
    ]),
};

/** A business with all that its hub shows. */
export type Business = NonNullable<Awaited<ReturnType<typeof BusinessManager.read>>>;
