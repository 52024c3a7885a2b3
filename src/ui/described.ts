/** The line below a control's name, for who doesn't see it. */
export const described = (caption?: string | null) => ({ accessibilityHint: caption ?? undefined });
