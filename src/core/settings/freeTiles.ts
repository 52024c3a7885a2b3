/** Streets for maps, open to everybody without a key. */
export const FREE_TILES = 'https://tiles.openfreemap.org/planet';
