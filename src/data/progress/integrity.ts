/** Tiers of the integrity score, from 0 to 100. */
export const INTEGRITY_TIERS = [
  { name: 'Bronze', min: 0, max: 39, color: '#cd7f32', perks: ['Basic marketplace access'], glow: false },
  {
    name: 'Silver',
    min: 40,
    max: 65,
    color: '#C0C0C0',
    perks: ['Priority listing', '+10% visibility boost'],
    glow: false,
  },
  {
    name: 'Gold',
    min: 66,
    max: 85,
    color: '#FFD700',
    perks: ['Elite Service Node', 'Premium event access'],
    glow: false,
  },
  {
    name: 'Platinum',
    min: 86,
    max: 100,
    color: '#00f2ff',
    perks: ['Top 1% — Trusted Partner badge', 'Featured listing'],
    glow: true,
  },
];

export type IntegrityTier = (typeof INTEGRITY_TIERS)[number];

/** Rounds a score for display and limits it to the range from 0 to 100. */
export const toIntegrityScore = (score: number | null | undefined) =>
  Math.min(100, Math.max(0, Math.round(score ?? 0)));

export const getTier = (score: number): IntegrityTier =>
  INTEGRITY_TIERS.find(({ min, max }) => score >= min && score <= max) ?? INTEGRITY_TIERS[0];
