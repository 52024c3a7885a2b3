import type { ReactNode } from 'react';

/** One open sheet, dialog or menu. */
export type Layer = {
  id: number;
  node: ReactNode;
  /** Takes the whole app; what lies below it is out of reach. */
  modal: boolean;
  leaving: boolean;
};

/** How long a layer stays on screen after its owner has let it go. */
export const LEAVE_MS = 220;

let all: readonly Layer[] = [];
let nextId = 1;
const ends = new Map<number, ReturnType<typeof setTimeout>>();
const listeners = new Set<() => void>();

function put(next: readonly Layer[]) {
  all = next;
  for (const listener of listeners) listener();
}

/** What the host draws, in the order it opened. */
export const layers = {
  get: () => all,

  watch(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },

  newId: () => nextId++,

  show(id: number, node: ReactNode, modal: boolean) {
    clearTimeout(ends.get(id));
    ends.delete(id);
    const layer = { id, node, modal, leaving: false };
    put(all.some((one) => one.id === id) ? all.map((one) => (one.id === id ? layer : one)) : [...all, layer]);
  },

  leave(id: number) {
    if (!all.some((one) => one.id === id)) return;
    put(all.map((one) => (one.id === id ? { ...one, leaving: true } : one)));
    ends.set(
      id,
      setTimeout(() => {
        ends.delete(id);
        put(all.filter((one) => one.id !== id));
      }, LEAVE_MS + 30),
    );
  },
};
