export interface RealnessVerdict {
  tier: 'none' | 'hyped' | 'building' | 'real';
  label: string;
}

const LABELS = {
  none: 'No signal yet',
  hyped: 'Hyped — unproven',
  building: 'Building',
  real: 'The real deal',
} as const;

const MANY = 20;

function tierOf(hype: number, here: number): RealnessVerdict['tier'] {
  if (here <= 0) return hype <= 0 ? 'none' : 'hyped';
  return here >= MANY || (hype > 0 && here >= hype / 2) ? 'real' : 'building';
}

/** What people say about an event, held against who has really come. */
export function realnessScore(
  counts: { vibes?: unknown; going?: unknown; here?: unknown } = {},
): RealnessVerdict {
  const { vibes, going, here } = counts;
  const tier = tierOf((Number(vibes) || 0) + (Number(going) || 0), Number(here) || 0);
  return { tier, label: LABELS[tier] };
}
