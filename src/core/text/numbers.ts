/** "12,345" */
export const groupThousands = (count: number) => String(count).replace(/\B(?=(\d{3})+$)/g, ',');

/** "1.8 km", which never breaks into two lines. */
export const withKmUnit = (km: number | string) => `${km}\u00a0km`;

/** "1 hour", "12 hours" */
export const pluralize = (count: number, singular: string, plural = `${singular}s`) =>
  `${groupThousands(count)} ${count === 1 ? singular : plural}`;
