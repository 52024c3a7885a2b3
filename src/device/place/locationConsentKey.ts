/** Holds "yes" or "no", as the user answered the app's own question for the location. */
export const LOCATION_CONSENT_KEY = 'zuzez_location_explained';
