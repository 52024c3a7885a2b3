import { useEffect, useState, useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';

/** Everything that wants to play now, in the order in which it started. */
let focusStack: readonly object[] = [];
const changes = createSignal();

function setFocusStack(next: readonly object[]) {
  focusStack = next;
  changes.emit();
}

const without = (player: object) => focusStack.filter((other) => other !== player);

/**
 * Which sound or video plays in the whole app: the one that started last. The others stand still, and go on when it has
 * ended, unless they give up meanwhile. Short signals and silent decoration don't ask.
 */
const playbackFocus = {
  /** Answers its own end. */
  start(player: object) {
    setFocusStack([...without(player), player]);
    return () => setFocusStack(without(player));
  },
  is: (player: object) => focusStack.at(-1) === player,
  watch: changes.watch,
};

/** Whether something on the screen that wants to play may do so now. */
export function usePlaybackFocus(wantsToPlay: boolean) {
  const [player] = useState(() => ({}));
  useEffect(() => (wantsToPlay ? playbackFocus.start(player) : undefined), [wantsToPlay, player]);
  const read = () => wantsToPlay && playbackFocus.is(player);
  return useSyncExternalStore(playbackFocus.watch, read, read);
}
