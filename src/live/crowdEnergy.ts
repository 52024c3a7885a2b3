/** From a share of the places on: how it feels, in a word, and how full that is in a colour. The fullest first. */
const ENERGY_LABELS = [
  [0.9, 'PACKED'],
  [0.7, 'HYPE'],
  [0.4, 'VIBING'],
] as const;
const ENERGY_COLORS = [
  [0.85, 'danger'],
  [0.6, 'warning'],
] as const;

/** How lively it is with so many let in; 0 places: nobody says how many there are. */
export function crowdEnergyOf(count: number, capacity: number) {
  const ratio = capacity > 0 ? count / capacity : 0;
  return {
    ratio,
    label: ENERGY_LABELS.find(([above]) => ratio > above)?.[1] ?? (count > 0 ? 'BUILDING' : 'ARRIVING'),
    color: ENERGY_COLORS.find(([above]) => ratio > above)?.[1] ?? 'primary',
  } as const;
}
