import { addListener, initial } from 'expo-quick-actions';
import { untilHeard } from '../core/untilHeard';

const chosen = untilHeard<string>();
if (initial) chosen.put(initial.id);
addListener(({ id }) => chosen.put(id));

/** Tells what is chosen in the menu of the app's icon, also what started the app. Answers the end of it. */
export const watchHomeShortcuts = chosen.watch;
