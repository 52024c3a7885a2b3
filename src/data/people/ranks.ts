/** Ranks by Voru Score, with their colours. */
export const VIBE_RANKS = [
  { min: 0, max: 100, name: 'Raroz', color: '#94a3b8' },
  { min: 101, max: 500, name: 'Elite Raroz', color: '#06b6d4' },
  { min: 501, max: 2000, name: 'Royal Raroz', color: '#8b5cf6' },
  { min: 2001, max: 10000, name: 'Yolv Master', color: '#f59e0b' },
  { min: 10001, max: Number.POSITIVE_INFINITY, name: 'Grand Raroz', color: '#ef4444' },
] as const;

/** Returns the rank of a score. Scores between two ranks belong to the lower one. */
export const getRank = (score: number | null | undefined = 0) =>
  VIBE_RANKS.findLast(({ min }) => (score ?? 0) >= min) ?? VIBE_RANKS[0];

/** Rounds a score down for display. */
export const floorScore = (score: number | string | null | undefined) => Math.floor(Number(score) || 0);
