/** The texts of a stored list. Any version of the app wrote it, or somebody by hand: what is no list of texts holds none. */
export const nonEmptyStrings = (list: unknown): string[] =>
  Array.isArray(list)
    ? list.filter((entry): entry is string => typeof entry === 'string' && entry.trim() !== '')
    : [];
