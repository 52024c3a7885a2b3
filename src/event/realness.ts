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

function realnessTierOf(hype: number, here: number): RealnessVerdict['tier'] {
  if (here <= 0) return hype <= 0 ? 'none' : 'hyped';
  return here >= MIN_REAL_CROWD || (hype > 0 && here >= hype / 2) ? 'real' : 'building';
}

/** Rates the interest in an event against the number of people who came. */
export function realnessScore(
  counts: { vibes?: unknown; going?: unknown; here?: unknown } = {},
): RealnessVerdict {
  const { vibes, going, here } = counts;
  const tier = realnessTierOf((Number(vibes) || 0) + (Number(going) || 0), Number(here) || 0);
  return { tier, label: LABEL_BY_TIER[tier] };
}
