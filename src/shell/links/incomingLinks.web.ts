/** A browser opens links by loading the page anew: the address itself says what to open. */
export const incomingLinks = { watch: (_onLink: (link: string) => void) => () => {} };
