import { layers } from './layers';

/** Closes the top layer and calls `onClosed` after its exit animation. */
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
