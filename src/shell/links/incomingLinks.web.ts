import { bufferedEvent } from '../../core/bufferedEvent';

/** Links to screens of the app that only the navigator opens. Those from outside load the page anew: the address says what to open. */
export const incomingLinks = bufferedEvent<string>();
