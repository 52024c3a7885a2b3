export interface RealnessVerdict {
  tier: 'none' | 'hyped' | 'building' | 'real';
  label: string;
}

const LABEL_BY_TIER = {
  none: 'No signal yet',
  hyped: 'Hyped — unproven',
  building: 'Building',
  real: 'The real deal',
} as const;

const MIN_REAL_CROWD = 20;

function realnessTierOf(interestCount: number, hereCount: number): RealnessVerdict['tier'] {
  if (hereCount <= 0) return interestCount <= 0 ? 'none' : 'hyped';
  return hereCount >= MIN_REAL_CROWD || (interestCount > 0 && hereCount >= interestCount / 2)
    ? 'real'
    : 'building';
}

/** Rates the interest in an event against the number of people who came. */
export function realnessScore(
  counts: { vibes?: unknown; going?: unknown; here?: unknown } = {},
): RealnessVerdict {
  const { vibes, going, here } = counts;
  const tier = realnessTierOf((Number(vibes) || 0) + (Number(going) || 0), Number(here) || 0);
  return { tier, label: LABEL_BY_TIER[tier] };
}
