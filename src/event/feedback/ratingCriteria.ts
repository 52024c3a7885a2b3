export const RATING_CRITERIA = [
  { key: 'overall', label: 'OVERALL' },
  { key: 'atmosphere', label: 'ATMOSPHERE' },
  { key: 'organisation', label: 'ORGANISATION' },
] as const;

export type StarsByCriterion = Record<(typeof RATING_CRITERIA)[number]['key'], number>;

/** Returns the average of the selected stars. The backend stores only this number. */
export function averageRatingOf(stars: StarsByCriterion) {
  const selectedStars = Object.values(stars).filter((value) => value > 0);
  return Math.round(selectedStars.reduce((sum, value) => sum + value, 0) / selectedStars.length);
}
