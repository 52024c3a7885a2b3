type Primitive = string | number | boolean | null | undefined;

/** What a table holds under a key that others wrote: "constructor" and the like, which every object has, are no entries. */
export const getOwnValue = <T>(table: Record<string, T>, key: string | null | undefined): T | undefined =>
  key && Object.hasOwn(table, key) ? table[key] : undefined;

/** An object that holds texts, figures and the like, and nothing that is made of more. */
export const isFlatRecord = (value: unknown): value is Record<string, Primitive> =>
  !!value &&
  typeof value === 'object' &&
  !Array.isArray(value) &&
  Object.values(value).every((member) => member === null || typeof member !== 'object');
