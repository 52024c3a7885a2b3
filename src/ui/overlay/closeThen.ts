import { layers } from './layers';

/** Closes the sheet on top, and goes on once it has left the screen, however long that takes. */
export function closeThen(close: () => void, onClosed: () => void) {
  const top = layers.get().findLast(({ leaving }) => !leaving)?.id;
  const isGone = () => !layers.get().some(({ id }) => id === top);
  close();
  if (isGone()) return onClosed();
  const unsubscribe = layers.watch(() => {
    if (!isGone()) return;
    unsubscribe();
    onClosed();
  });
}
