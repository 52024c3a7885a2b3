/** Of what was typed, only what differs from the stored row; an emptied field is null. */
export function changedTexts(typed: Record<string, string | null>, stored: object | null | undefined) {
  const kept = (stored ?? {}) as Record<string, unknown>;
  return Object.fromEntries(
    Object.entries(typed)
      .map(([column, text]) => [column, text?.trim() || null] as const)
      .filter(([column, text]) => text !== (kept[column] || null)),
  );
}
