import { openDoors } from './doors';

let turns = 0;

/** To be said when the person goes to another tab, or back. */
export const noteTurn = () => void turns++;

/** The steps of the welcome come by themselves. */
const open = () => openDoors.get().filter(({ name }) => name !== 'tutorialSteps');
const whereabouts = () => [turns, ...open().map(({ id }) => id)].join();

/**
 * For what has to be read before it opens, on a slow line long after the tap. Answers whether somebody still waits for it:
 * they have gone to no other tab since, opened nothing else and closed nothing.
 */
export function stillWaits() {
  const since = whereabouts();
  return () => whereabouts() === since;
}
