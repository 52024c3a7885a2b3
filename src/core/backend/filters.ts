/** Quotes a value for PostgREST filters, so that it may contain commas and brackets. */
export const quoteValue = (value: unknown) => `"${String(value).replace(/["\\]/g, '\\$&')}"`;

/** Returns the list for an "in" filter: `.filter('city', 'in', inList(cities))`. */
export const inList = (values: Iterable<unknown>) => `(${[...values].map(quoteValue).join(',')})`;

/**
 * Escapes text for `ilike`. Replaces "*", which PostgREST can't escape, and apostrophes, which phones write
 * in several ways, with "_", which matches any character.
 */
const escapeLike = (text: string) => text.replace(/[\\%_]/g, '\\$&').replace(/[*'‘’`´]/g, '_');

/** Returns a pattern that finds the text anywhere: `.ilike('title', containsPattern(text))`. */
export const containsPattern = (text: string) => `%${escapeLike(text)}%`;

/** Returns a filter for text in any column: `.or(anyColumnContains(['title', 'city'], text))`. */
export const anyColumnContains = (columns: string[], text: string) =>
  columns.map((column) => `${column}.ilike.${quoteValue(containsPattern(text))}`).join(',');
