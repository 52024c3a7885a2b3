import { openDoors } from './doors';

let turns = 0;

/** To be said when the person goes to another tab, or back. */
export const noteTurn = () => void turns++;

/** By their props: beside a list another page takes the place of the last. The steps of the welcome come by themselves. */
const whereabouts = () => [
  turns,
  ...openDoors.get().flatMap(({ name, props }) => (name === 'tutorialSteps' ? [] : [props])),
];

/**
 * For what has to be read before it opens, on a slow line long after the tap. Answers whether somebody still waits for it:
 * they have gone to no other tab since, opened nothing else, closed nothing, and wait for nothing that they tapped later.
 */
export function stillWaits() {
  noteTurn();
  const since = whereabouts();
  return () => {
    const now = whereabouts();
    return now.length === since.length && now.every((one, at) => one === since[at]);
  };
}
