import { HOUR_MS } from '../../core/time/time';

/** Reach levels of a promotion, smallest first. */
export const REACH_LEVELS = ['venue', 'city', 'region', 'national'] as const;
export type ReachLevel = (typeof REACH_LEVELS)[number];

export const REACH_META: Record<ReachLevel, { label: string; icon: string }> = {
  venue: { label: 'This venue / event', icon: 'map-pin' },
  city: { label: 'Across the city', icon: 'map' },
  region: { label: 'Whole region', icon: 'compass' },
  national: { label: 'Nationwide', icon: 'globe' },
};

export interface GiftTier {
  id: string;
  name: string;
  emoji: string;
  tier: number;
  coinCost: number;
  reach: ReachLevel;
  radiusKm: number;
  durationHours: number;
  audienceCap: number;
  blurb: string;
  accent: string;
}

/**
 * Sorted by cost, so the first sufficient tier is the cheapest. Must match the tiers in the database function
 * `redeem_ad_gift`.
 */
export const GIFT_TIERS: readonly GiftTier[] = [
  {
    id: 'spark',
    name: 'Spark',
    emoji: '✨',
    tier: 1,
    coinCost: 50,
    reach: 'venue',
    radiusKm: 5,
    durationHours: 6,
    audienceCap: 200,
    blurb: 'A quick shout to people at one spot.',
    accent: '#22d3ee',
  },
  {
    id: 'blaze',
    name: 'Blaze',
    emoji: '🔥',
    tier: 2,
    coinCost: 200,
    reach: 'city',
    radiusKm: 30,
    durationHours: 24,
    audienceCap: 2000,
    blurb: 'Light up your whole city for a day.',
    accent: '#f59e0b',
  },
  {
    id: 'diamond',
    name: 'Diamond',
    emoji: '💎',
    tier: 3,
    coinCost: 750,
    reach: 'region',
    radiusKm: 150,
    durationHours: 72,
    audienceCap: 20_000,
    blurb: 'Reach the region for three days.',
    accent: '#a855f7',
  },
  {
    id: 'crown',
    name: 'Crown',
    emoji: '👑',
    tier: 4,
    coinCost: 2500,
    reach: 'national',
    radiusKm: 100_000,
    durationHours: 168,
    audienceCap: 1_000_000,
    blurb: 'Go nationwide for a full week.',
    accent: '#eab308',
  },
];

/** Promotion rights bought with a gift, valid until `expiresAt`. */
export interface AdToken {
  id?: string;
  giftId: string;
  reach: string;
  radiusKm: number;
  audienceCap: number;
  issuedAt: string;
  expiresAt: string;
}

/** Reach, duration and audience that a promotion needs. */
export interface AdScope {
  reach?: string;
  radiusKm?: number;
  durationHours?: number;
  audience?: number;
}

export const giftById = (id: string): GiftTier | null => GIFT_TIERS.find((gift) => gift.id === id) ?? null;

/** Returns -1 for an unknown reach. */
export const reachRank = (reach: unknown) => REACH_LEVELS.indexOf(reach as ReachLevel);

export const reachForRadius = (km: number | undefined): ReachLevel =>
  !km || !(km > 0) ? 'venue' : (GIFT_TIERS.find(({ radiusKm }) => radiusKm >= km)?.reach ?? 'national');

/**
 * Returns the cheapest gift that covers a scope; if none does, the most expensive one with `sufficient:
 * false`.
 */
export function requiredGiftForScope(scope: AdScope = {}) {
  const { radiusKm = 0, durationHours = 0, audience = 0 } = scope;
  const byRadius = reachForRadius(radiusKm);
  const neededReach = reachRank(scope.reach) > reachRank(byRadius) ? (scope.reach as ReachLevel) : byRadius;
  const sufficientGift = GIFT_TIERS.find(
    (gift) =>
      reachRank(gift.reach) >= reachRank(neededReach) &&
      gift.radiusKm >= radiusKm &&
      gift.durationHours >= durationHours &&
      gift.audienceCap >= audience,
  );
  const gift = sufficientGift ?? GIFT_TIERS[GIFT_TIERS.length - 1];
  return { gift, cost: gift.coinCost, sufficient: !!sufficientGift, neededReach };
}

export const canAfford = (balance: unknown, gift: GiftTier | null | undefined) =>
  Number(balance) >= (gift?.coinCost || Number.POSITIVE_INFINITY);

/** Creates the token that a gift grants. */
export function redeemGift(gift: GiftTier | null | undefined, { now = Date.now() } = {}): AdToken {
  if (!gift) throw new Error('redeemGift: no gift');
  const { id, reach, radiusKm, audienceCap, durationHours } = gift;
  return {
    giftId: id,
    reach,
    radiusKm,
    audienceCap,
    issuedAt: new Date(now).toISOString(),
    expiresAt: new Date(now + durationHours * HOUR_MS).toISOString(),
  };
}

export const tokenActive = (token: Pick<AdToken, 'expiresAt'>, now = Date.now()) =>
  Date.parse(token.expiresAt) > now;

export const tokenGrantsScope = (token: AdToken, scope: AdScope = {}, now = Date.now()) =>
  tokenActive(token, now) &&
  reachRank(token.reach) >= Math.max(0, reachRank(scope.reach)) &&
  token.radiusKm >= (scope.radiusKm ?? 0) &&
  token.audienceCap >= (scope.audience ?? 0);

/** Returns the valid token with the widest reach that covers the scope. */
export const bestTokenForScope = (
  tokens: readonly AdToken[] | null | undefined,
  scope?: AdScope,
  now = Date.now(),
): AdToken | null =>
  (tokens ?? [])
    .filter((token) => tokenGrantsScope(token, scope, now))
    .sort((a, b) => reachRank(b.reach) - reachRank(a.reach))[0] ?? null;

/** Formats the remaining time: "3d left", "5h left", "12m left". */
export function fmtLeft(expiresAt: string, now: Date) {
  const left = Date.parse(expiresAt) - now.getTime();
  if (!(left > 0)) return 'expired';
  const hours = Math.floor(left / HOUR_MS);
  if (hours >= 24) return `${Math.floor(hours / 24)}d left`;
  return hours >= 1 ? `${hours}h left` : `${Math.max(1, Math.floor(left / 60_000))}m left`;
}
