/** How much of a text is more than blanks. */
export const meaningfulLen = (text: string) => text.replace(/\s/g, '').length;

/** The lines of both readings, each once; what the second saw again in other letters is left out. */
export function mergeText(first: string, second: string) {
  const seen = new Set<string>();
  return `${first}\n${second}`
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter((line) => {
      if (!line) return false;
      const key = line.toLowerCase().replace(/[^a-z\d]/g, '');
      const isNew = !key || !seen.has(key);
      seen.add(key);
      return isNew;
    })
    .join('\n');
}
