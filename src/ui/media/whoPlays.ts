import { useEffect, useState, useSyncExternalStore } from 'react';
import { createSignal } from '../../core/signal';

/** Everything that wants to play now, in the order in which it started. */
let wanting: readonly object[] = [];
const changes = createSignal();

function change(next: readonly object[]) {
  wanting = next;
  changes.tell();
}

const without = (player: object) => wanting.filter((one) => one !== player);

/**
 * Which sound or video plays in the whole app: the one that started last. The others stand still, and go on when it has
 * ended, unless they give up meanwhile. Short signals and silent decoration don't ask.
 */
const whoPlays = {
  /** Answers its own end. */
  start(player: object) {
    change([...without(player), player]);
    return () => change(without(player));
  },
  is: (player: object) => wanting.at(-1) === player,
  watch: changes.watch,
};

/** Whether something on the screen that wants to play may do so now. */
export function useTurn(wants: boolean) {
  const [player] = useState(() => ({}));
  useEffect(() => (wants ? whoPlays.start(player) : undefined), [wants, player]);
  const read = () => wants && whoPlays.is(player);
  return useSyncExternalStore(whoPlays.watch, read, read);
}
