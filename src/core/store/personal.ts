import { useSyncExternalStore } from 'react';

const holders = new Set<() => void>();
let turn = 0;

/**
 * Whatever keeps something of a person says here, once, how it is emptied when that person leaves. Code that comes
 * late may not have come by then: what it keeps on the device stands under its person's id.
 */
export const forgetWithPerson = (empty: () => void) => void holders.add(empty);

/** The person signed out, or somebody else signed in: nothing of theirs stays for the next. */
export function forgetPerson() {
  turn++;
  for (const empty of holders) empty();
}

const watch = (listener: () => void) => {
  holders.add(listener);
  return () => void holders.delete(listener);
};

/** Another number once a person has left: as a key, it has a screen begin anew for the next. */
export const usePersonTurn = () =>
  useSyncExternalStore(
    watch,
    () => turn,
    () => turn,
  );

/** For answers that take a while: `const isSame = samePerson(); await …; if (!isSame()) return;` */
export function samePerson() {
  const mine = turn;
  return () => mine === turn;
}
