/** Map tiles with streets, free and without an API key. */
export const FREE_TILES_URL = 'https://tiles.openfreemap.org/planet';
/** Exchange rates, updated once a day. */
export const FREE_RATES_URL = 'https://open.er-api.com';
