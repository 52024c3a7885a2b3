/** The origin of the page the app runs in. */
export const pageOrigin = () => globalThis.location?.origin ?? '';

/** What the page says about the app in its head: `<meta name="…" content="…">`. */
export const pageSetting = (name: string) =>
  globalThis.document?.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content ?? '';

/** The computer that a development build was loaded from. */
export const developmentHost = () => globalThis.location?.hostname ?? '';
