type Primitive = string | number | boolean | null | undefined;

/**
 * Returns an own property of a lookup table. A key from user data could otherwise match an inherited one such
 * as "constructor".
 */
export const getOwnValue = <T>(table: Record<string, T>, key: string | null | undefined): T | undefined =>
  key && Object.hasOwn(table, key) ? table[key] : undefined;

/** Returns whether the value is an object that contains only primitive values. */
export const isFlatRecord = (value: unknown): value is Record<string, Primitive> =>
  !!value &&
  typeof value === 'object' &&
  !Array.isArray(value) &&
  Object.values(value).every((member) => member === null || typeof member !== 'object');
