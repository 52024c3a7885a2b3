/** Does nothing: the toast's text is a live region, which screen readers announce. */
export function announce(_message: string) {}
