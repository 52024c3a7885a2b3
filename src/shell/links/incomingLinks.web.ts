import { untilHeard } from '../../core/untilHeard';

/** Links to screens of the app that only the navigator opens. Those from outside load the page anew: the address says what to open. */
export const incomingLinks = untilHeard<string>();
