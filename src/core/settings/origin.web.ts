/** The origin of the page the app runs in. */
export const pageOrigin = () => globalThis.location?.origin ?? '';

/** The computer that a development build was loaded from. */
export const developmentHost = () => globalThis.location?.hostname ?? '';
