/** The line below a control's name, for who doesn't see it. */
export const descriptionProps = (caption?: string | null) => ({ accessibilityHint: caption ?? undefined });
