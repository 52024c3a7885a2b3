/** Of what was typed, only what differs from the stored row; an emptied field is null. */
export function changedTexts(texts: Record<string, string | null>, row: object | null | undefined) {
  const storedTexts = (row ?? {}) as Record<string, unknown>;
  return Object.fromEntries(
    Object.entries(texts)
      .map(([column, text]) => [column, text?.trim() || null] as const)
      .filter(([column, text]) => text !== (storedTexts[column] || null)),
  );
}
