import { createBufferedEvent } from '../../core/bufferedEvent';

/**
 * Links within the app that only the navigator can open. External links reload the page, and the URL contains
 * the target.
 */
export const incomingLinks = createBufferedEvent<string>();
