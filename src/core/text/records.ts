type Plain = string | number | boolean | null | undefined;

/** An object that holds texts, figures and the like, and nothing that is made of more. */
export const isRecord = (value: unknown): value is Record<string, Plain> =>
  !!value &&
  typeof value === 'object' &&
  !Array.isArray(value) &&
  Object.values(value).every((member) => member === null || typeof member !== 'object');
