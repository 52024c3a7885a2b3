/** Tiers of the Voru Score, highest first. */
const TIERS = [
  { name: 'Royal', from: 10_000, color: '#f5c518', mark: '👑' },
  { name: 'Platinum', from: 2000, color: '#a5f3fc', mark: '💎' },
  { name: 'Gold', from: 500, color: '#fbbf24', mark: '🥇' },
  { name: 'Silver', from: 100, color: '#94a3b8', mark: '🥈' },
  { name: 'Bronze', from: 0, color: '#b45309', mark: '🥉' },
] as const;

export const getTier = (score: number | null | undefined) =>
  TIERS.find(({ from }) => (score ?? 0) >= from) ?? TIERS[TIERS.length - 1];
