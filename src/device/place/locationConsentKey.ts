/** Storage key of the user's response to the app's own location prompt: "yes" or "no". */
export const LOCATION_CONSENT_KEY = 'zuzez_location_explained';
