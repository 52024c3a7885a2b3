/** Adds thousands separators: "12,345". */
export const groupThousands = (count: number) => String(count).replace(/\B(?=(\d{3})+$)/g, ',');

/** Adds the unit with a non-breaking space: "1.8 km". */
export const withKmUnit = (km: number | string) => `${km}\u00a0km`;

/** Returns the count with its noun: "1 hour", "12 hours". */
export const pluralize = (count: number, singular: string, plural = `${singular}s`) =>
  `${groupThousands(count)} ${count === 1 ? singular : plural}`;
