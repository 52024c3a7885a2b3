/** A text's first words, for as much room as there is; null when all of it fits. */
export function firstWords(text: string, most: number): string | null {
  const [first, ...others] = text.trim().split(/\n+/);
  if (first.length <= most && !others.length) return null;
  const cut = first.slice(0, most);
  const start = first.length <= most ? first : cut.slice(0, cut.lastIndexOf(' ') + 1 || most);
  // Three dots follow.
  return start.replace(/[\s.,;:–-]+$/, '');
}
