import { addListener, initial } from 'expo-quick-actions';
import { bufferedEvent } from '../core/bufferedEvent';

const selectedShortcut = bufferedEvent<string>();
if (initial) selectedShortcut.emit(initial.id);
addListener(({ id }) => selectedShortcut.emit(id));

/** Tells what is chosen in the menu of the app's icon, also what started the app. Answers the end of it. */
export const watchHomeShortcuts = selectedShortcut.watch;
