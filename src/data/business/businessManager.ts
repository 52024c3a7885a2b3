import { backendClient } from '../../core/backend/backendClient';
import { callRead, callWrite } from '../../core/backend/requests';
import type { Row } from '../records';

export type BusinessProfile = Row<'business_profiles'>;
export type AdCampaign = Row<'ad_campaigns'>;

/** Text columns that the owner edits. */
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

/** Reads and writes the user's business profile. Each user has at most one. */
export const BusinessManager = {
  /**
   * Returns the business with its missions, audience segments and partnerships, newest first; null if there
   * is none.
   */
  async read(userId: string) {
    return callRead('BusinessManager.read', () =>
      backendClient
        .from('business_profiles')
        .select(BUSINESS_COLUMNS)
        .eq('user_id', userId)
        .order('created_at', { referencedTable: 'campaigns', ascending: false })
        // Missions created together share `created_at`. Sort by name too, or the order changes with each
        // update.
        .order('name', { referencedTable: 'campaigns' })
        .order('created_at', { referencedTable: 'segments', ascending: false })
        .order('created_at', { referencedTable: 'partners', ascending: false })
        .maybeSingle(),
    );
  },

  /** Creates the signed-in user's business. A retry updates the same row. */
  open: (userId: string, texts: Partial<BusinessTexts> & Pick<BusinessTexts, 'business_name'>) =>
    callWrite('BusinessManager.open', () =>
      backendClient
        .from('business_profiles')
        .upsert({ ...texts, user_id: userId }, { onConflict: 'user_id' })
        .select('id'),
    ),

  /** Stores only the changed texts, so that edits from another device aren't overwritten. */
  change: async (userId: string, changes: Partial<BusinessTexts>) =>
    !Object.keys(changes).length ||
    callWrite('BusinessManager.change', () =>
      backendClient.from('business_profiles').update(changes).eq('user_id', userId).select('id'),
    ),
};

/** A business with its missions, segments and partners. */
export type Business = NonNullable<Awaited<ReturnType<typeof BusinessManager.read>>>;
