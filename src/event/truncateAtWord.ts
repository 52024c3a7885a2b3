/** Returns the first words of a text, up to `maxLength` characters, or null if the whole text fits. */
export function truncateAtWord(text: string, maxLength: number): string | null {
  const [first, ...otherLines] = text.trim().split(/\n+/);
  if (first.length <= maxLength && !otherLines.length) return null;
  const truncated = first.slice(0, maxLength);
  const start =
    first.length <= maxLength ? first : truncated.slice(0, truncated.lastIndexOf(' ') + 1 || maxLength);
  // Remove trailing punctuation: the caller appends an ellipsis.
  return start.replace(/[\s.,;:–-]+$/, '');
}
