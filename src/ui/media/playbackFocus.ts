import { useEffect, useState, useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';

/** All players that want to play, in the order in which they started. */
let focusStack: readonly object[] = [];
const changes = createSignal();

function setFocusStack(next: readonly object[]) {
  focusStack = next;
  changes.emit();
}

const focusStackWithout = (player: object) => focusStack.filter((other) => other !== player);

/**
 * Decides which audio or video plays: the one that started last. Others pause and resume when it ends. Short
 * sounds and muted decoration don't take part.
 */
const playbackFocus = {
  /** Requests the focus. Returns a function that releases it. */
  start(player: object) {
    setFocusStack([...focusStackWithout(player), player]);
    return () => setFocusStack(focusStackWithout(player));
  },
  hasFocus: (player: object) => focusStack.at(-1) === player,
  watch: changes.watch,
};

/** Returns whether a component that wants to play may do so now. */
export function usePlaybackFocus(wantsToPlay: boolean) {
  const [player] = useState(() => ({}));
  useEffect(() => (wantsToPlay ? playbackFocus.start(player) : undefined), [wantsToPlay, player]);
  const read = () => wantsToPlay && playbackFocus.hasFocus(player);
  return useSyncExternalStore(playbackFocus.watch, read, read);
}
