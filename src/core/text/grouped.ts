/** "12,345" */
export const grouped = (count: number) => String(count).replace(/\B(?=(\d{3})+$)/g, ',');

/** "1.8 km", which never breaks into two lines. */
export const inKm = (km: number | string) => `${km}\u00a0km`;

/** "1 hour", "12 hours" */
export const counted = (count: number, one: string, many = `${one}s`) =>
  `${grouped(count)} ${count === 1 ? one : many}`;
