import { screenStack } from './screens';

let navigationCount = 0;

/** Called when the user changes the tab or goes back. */
export const markNavigation = () => void navigationCount++;

/**
 * Returns the open screens, identified by their params, because a page can be replaced in the two-pane
 * layout. The welcome tutorial opens by itself, so it doesn't count.
 */
const currentScreens = () => [
  navigationCount,
  ...screenStack.get().flatMap(({ name, props }) => (name === 'tutorialSteps' ? [] : [props])),
];

/**
 * Returns a function that returns false after any navigation or a later request. For content that has to load
 * before its screen opens.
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
