/** Returns the texts that differ from the stored row; empty ones as null. */
export function changedTexts(texts: Record<string, string | null>, row: object | null | undefined) {
  const storedTexts = (row ?? {}) as Record<string, unknown>;
  return Object.fromEntries(
    Object.entries(texts)
      .map(([column, text]) => [column, text?.trim() || null] as const)
      .filter(([column, text]) => text !== (storedTexts[column] || null)),
  );
}
