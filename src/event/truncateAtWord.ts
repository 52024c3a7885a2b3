/** A text's first words, for as much room as there is; null when all of it fits. */
export function truncateAtWord(text: string, maxLength: number): string | null {
  const [first, ...otherLines] = text.trim().split(/\n+/);
  if (first.length <= maxLength && !otherLines.length) return null;
  const truncated = first.slice(0, maxLength);
  const start =
    first.length <= maxLength ? first : truncated.slice(0, truncated.lastIndexOf(' ') + 1 || maxLength);
  // Three dots follow.
  return start.replace(/[\s.,;:–-]+$/, '');
}
