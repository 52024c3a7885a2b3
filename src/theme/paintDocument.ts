import type { Colors } from './roles';

/** Only a browser has a page around the app to paint. */
export function paintDocument(_roles: Colors) {}
