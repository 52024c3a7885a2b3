/** A phone app comes from a store, and is renewed there. */
export const BrowserHints = () => null;
