import { addListener, initial } from 'expo-quick-actions';

let isFirstTold = false;

/** Tells what is chosen in the menu of the app's icon, also what started the app. Answers the end of it. */
export function watchHomeShortcuts(onChosen: (type: string) => void) {
  if (initial && !isFirstTold) onChosen(initial.id);
  isFirstTold = true;
  const listener = addListener(({ id }) => onChosen(id));
  return () => listener.remove();
}
