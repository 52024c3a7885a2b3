import { addListener, initial } from 'expo-quick-actions';
import { createBufferedEvent } from '../core/bufferedEvent';

const selectedShortcut = createBufferedEvent<string>();
if (initial) selectedShortcut.emit(initial.id);
addListener(({ id }) => selectedShortcut.emit(id));

/**
 * Calls the listener with the id of the selected app icon shortcut, including the one that launched the app.
 * Returns an unsubscribe function.
 */
export const watchHomeShortcuts = selectedShortcut.watch;
