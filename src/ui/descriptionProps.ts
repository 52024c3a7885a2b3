/** Returns the props that add a description to a control, for screen readers. */
export const descriptionProps = (caption?: string | null) => ({ accessibilityHint: caption ?? undefined });
