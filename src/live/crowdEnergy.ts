/** Minimum fill ratio for each label, highest first. */
const ENERGY_LABELS = [
  [0.9, 'PACKED'],
  [0.7, 'HYPE'],
  [0.4, 'VIBING'],
] as const;
/** Minimum fill ratio for each colour, highest first. */
const ENERGY_COLORS = [
  [0.85, 'danger'],
  [0.6, 'warning'],
] as const;

/** Returns the mood for this number of guests. Capacity 0 means unknown. */
export function crowdEnergyOf(count: number, capacity: number) {
  const ratio = capacity > 0 ? count / capacity : 0;
  return {
    ratio,
    label: ENERGY_LABELS.find(([above]) => ratio > above)?.[1] ?? (count > 0 ? 'BUILDING' : 'ARRIVING'),
    color: ENERGY_COLORS.find(([above]) => ratio > above)?.[1] ?? 'primary',
  } as const;
}
