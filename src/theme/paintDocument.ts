import type { Colors } from './roles';

/** Does nothing: only browsers have a document around the app. */
export function paintDocument(_roles: Colors) {}
