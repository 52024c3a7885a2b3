import { screenStack } from './screens';

let navigationCount = 0;

/** To be said when the person goes to another tab, or back. */
export const markNavigation = () => void navigationCount++;

/** By their props: beside a list another page takes the place of the last. The steps of the welcome come by themselves. */
const currentScreens = () => [
  navigationCount,
  ...screenStack.get().flatMap(({ name, props }) => (name === 'tutorialSteps' ? [] : [props])),
];

/**
 * For what has to be read before it opens, on a slow line long after the tap. Answers whether somebody still waits for it:
 * they have gone to no other tab since, opened nothing else, closed nothing, and wait for nothing that they tapped later.
 */
export function createStillWantedCheck() {
  markNavigation();
  const initialScreens = currentScreens();
  return () => {
    const screens = currentScreens();
    return (
      screens.length === initialScreens.length &&
      screens.every((screen, index) => screen === initialScreens[index])
    );
  };
}
