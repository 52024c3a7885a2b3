export const STAR_ROWS = [
  { key: 'overall', label: 'OVERALL' },
  { key: 'atmosphere', label: 'ATMOSPHERE' },
  { key: 'organisation', label: 'ORGANISATION' },
] as const;

export type Stars = Record<(typeof STAR_ROWS)[number]['key'], number>;

/** The one number that is stored: the mean of what was given. */
export function ratingOf(stars: Stars) {
  const given = Object.values(stars).filter((value) => value > 0);
  return Math.round(given.reduce((sum, value) => sum + value, 0) / given.length);
}
