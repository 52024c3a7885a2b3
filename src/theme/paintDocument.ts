import type { Colors } from './roles';

/** Only browsers have a document around the app. */
export function paintDocument(_roles: Colors) {}
