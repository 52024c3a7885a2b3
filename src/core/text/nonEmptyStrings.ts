/**
 * Returns the non-empty strings of a stored list. JSON columns may contain other values from older versions
 * or manual edits.
 */
export const nonEmptyStrings = (list: unknown): string[] =>
  Array.isArray(list)
    ? list.filter((entry): entry is string => typeof entry === 'string' && entry.trim() !== '')
    : [];
