/** Stores "yes" or "no": the user's response to the app's own location prompt. */
export const LOCATION_CONSENT_KEY = 'zuzez_location_explained';
