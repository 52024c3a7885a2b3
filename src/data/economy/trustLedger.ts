import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { DAY } from '../../core/time/time';

export interface ProviderTier {
  tier: 'Bronze' | 'Silver' | 'Gold' | 'Platinum';
  color: string;
  minScore: number;
  glowColor?: string;
  perks: readonly string[];
}

/** The lowest first. */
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

const UNKNOWN = 50;

export interface TrustFigures {
  social_integrity_score: number | null;
  last_active_at: string | null;
  base_trust_index: number | null;
  followers_count: number | null;
}

/** How far somebody can be trusted, from 0 to 100: it fades while they are away, and grows with who follows them. */
export function trustOf(figures: TrustFigures, aggregate?: number | null, now = Date.now()) {
  const { DECAY_HALF_LIFE_DAYS, K_STABILITY_FACTOR, CENTRALITY_WEIGHT } = TrustLedger;
  const away = figures.last_active_at ? (now - Date.parse(figures.last_active_at)) / DAY : 0;
  const centrality = aggregate || (figures.followers_count ?? 0) * 0.1;
  const base = figures.base_trust_index || UNKNOWN;
  const stored = figures.social_integrity_score || UNKNOWN;
  const blended = base * K_STABILITY_FACTOR + stored * (1 - K_STABILITY_FACTOR);
  const score = blended * 0.5 ** (away / DECAY_HALF_LIFE_DAYS) + centrality * CENTRALITY_WEIGHT;
  return Number(Math.min(Math.max(score, 0), 100).toFixed(8));
}

/** Releases and reviews move the stored score in the backend; here it is read. */
export const TrustLedger = {
  DECAY_HALF_LIFE_DAYS: 30,
  K_STABILITY_FACTOR: 0.85,
  CENTRALITY_WEIGHT: 0.15,

  /** Of the signed-in person, as their own row says; 50 when nothing is known. */
  getSISScore: async (userId: string): Promise<number> => (await TrustLedger.readSISScore(userId)) ?? UNKNOWN,

  /** The same; undefined when it could not be read. */
  async readSISScore(userId: string): Promise<number | undefined> {
    const [figures, aggregate] = await Promise.all([
      callRead('TrustLedger.getSISScore', () =>
        backendClient
          .rpc('my_profile')
          .select('id, social_integrity_score, last_active_at, base_trust_index, followers_count')
          .eq('id', userId)
          .maybeSingle(),
      ),
      callRead('TrustLedger.followers', () =>
        backendClient.rpc('get_follower_integrity_aggregate', { u_id: userId }),
      ),
    ]);
    const score = (aggregate as { aggregate_score?: number } | undefined)?.aggregate_score;
    return figures ? trustOf(figures, score) : figures === null ? UNKNOWN : undefined;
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
      [],
    ),
};

/** 1 to 5 stars, out of a score from 0 to 100. */
export const starRating = (score: number) => Math.min(Math.max(Math.round((score / 100) * 4) + 1, 1), 5);

/** At most one decimal. */
export const trustText = (score: number) => String(Math.round(score * 10) / 10);
