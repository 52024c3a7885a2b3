/** A value that the backend reads as one value, whatever characters it holds. */
export const quoteValue = (value: unknown) => `"${String(value).replace(/["\\]/g, '\\$&')}"`;

/** The list of an "in" filter: `.filter('city', 'in', inList(cities))`. */
export const inList = (values: Iterable<unknown>) => `(${[...values].map(quoteValue).join(',')})`;

/**
 * Typed text as a pattern that matches just itself. "*" has no escape and stands for any one letter, as apostrophes do:
 * phones write them in several ways.
 */
const escapeLike = (text: string) => text.replace(/[\\%_]/g, '\\$&').replace(/[*'‘’`´]/g, '_');

/** `.ilike('title', contains(text))` finds the text anywhere, in any letter case. */
export const containsPattern = (text: string) => `%${escapeLike(text)}%`;

/** `.or(containsAny(['title', 'city'], text))` finds the text in any of the columns. */
export const anyColumnContains = (columns: string[], text: string) =>
  columns.map((column) => `${column}.ilike.${quoteValue(containsPattern(text))}`).join(',');
