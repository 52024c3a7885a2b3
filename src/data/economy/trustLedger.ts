import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { toIntegrityScore } from '../progress/integrity';

/** Score of a user without jobs or reviews. */
const DEFAULT_SCORE = 50;

interface ProviderTier {
  tier: 'Bronze' | 'Silver' | 'Gold' | 'Platinum';
  color: string;
  minScore: number;
  glowColor?: string;
  perks: readonly string[];
}

/** Sorted from lowest to highest. */
export const PROVIDER_TIERS: readonly ProviderTier[] = [
  {
    tier: 'Bronze',
    color: '#9ca3af',
    minScore: 0,
    perks: ['Access to basic gigs', 'Standard visibility'],
  },
  {
    tier: 'Silver',
    color: '#C0C0C0',
    minScore: 40,
    perks: ['Priority gig matching', 'Silver badge on profile', '5% fee reduction'],
  },
  {
    tier: 'Gold',
    color: '#FFD700',
    minScore: 66,
    perks: ['Featured provider status', 'Gold badge', '10% fee reduction', 'Early access to events'],
  },
  {
    tier: 'Platinum',
    color: '#E5E4E2',
    minScore: 86,
    glowColor: '#06b6d4',
    perks: [
      'Top placement in search',
      'Platinum badge with cyan glow',
      '15% fee reduction',
      'Dedicated support',
      'Verified Provider checkmark',
    ],
  },
];

/**
 * Trust scores from 0 to 100, calculated by the backend from completed jobs and reviews. Every screen shows
 * the same number.
 */
export const TrustLedger = {
  /** Returns the signed-in user's score; undefined if the request fails. */
  async getSISScore(userId: string): Promise<number | undefined> {
    const profile = await callRead('TrustLedger.getSISScore', () =>
      backendClient.rpc('my_profile').select('id, social_integrity_score').eq('id', userId).maybeSingle(),
    );
    return profile === undefined
      ? undefined
      : toIntegrityScore(profile?.social_integrity_score ?? DEFAULT_SCORE);
  },

  getProviderTier: (score: number) =>
    PROVIDER_TIERS.findLast(({ minScore }) => minScore <= score) ?? PROVIDER_TIERS[0],

  getLeaderboardByTrust: (limit = 20) =>
    callRead(
      'TrustLedger.getLeaderboardByTrust',
      () =>
        backendClient
          .from('profiles')
          .select('id, username, avatar_url, social_integrity_score, display_name')
          .order('social_integrity_score', { ascending: false })
          .limit(limit),
      { fallback: [] },
    ),
};

/** Converts a score from 0 to 100 into 1 to 5 stars. */
export const starRating = (score: number) => Math.min(Math.max(Math.round((score / 100) * 4) + 1, 1), 5);
