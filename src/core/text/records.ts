type Plain = string | number | boolean | null | undefined;

/** What a table holds under a key that others wrote: "constructor" and the like, which every object has, are no entries. */
export const entryOf = <T>(table: Record<string, T>, key: string | null | undefined): T | undefined =>
  key && Object.hasOwn(table, key) ? table[key] : undefined;

/** An object that holds texts, figures and the like, and nothing that is made of more. */
export const isRecord = (value: unknown): value is Record<string, Plain> =>
  !!value &&
  typeof value === 'object' &&
  !Array.isArray(value) &&
  Object.values(value).every((member) => member === null || typeof member !== 'object');
