import { outing } from './outing';

interface Answer {
  granted: boolean;
}

/**
 * Asks whoever has not said yes. Android covers the app also to repeat a yes: the app would seem to leave and come back
 * each time, and what begins on coming back would never end.
 */
export const isPermitted = async (now: () => Promise<Answer>, ask: () => Promise<Answer>) =>
  (await now()).granted || (await outing(ask)).granted;
