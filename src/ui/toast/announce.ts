/** The toast's text is a live region: the system reads it out by itself. */
export function announce(_message: string) {}
