/** Whether two values out of the backend say the same. */
export const isSame = (one: unknown, other: unknown): boolean =>
  one === other ||
  (typeof one === 'object' &&
    typeof other === 'object' &&
    !!one &&
    !!other &&
    JSON.stringify(one) === JSON.stringify(other));
