/** Returns the origin of the current page. */
export const pageOrigin = () => globalThis.location?.origin ?? '';

/** Returns a setting from the page's head: `<meta name="…" content="…">`. */
export const pageSetting = (name: string) =>
  globalThis.document?.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content ?? '';

/** Returns the host that serves the development build. */
export const developmentHost = () => globalThis.location?.hostname ?? '';
