import type { ReactNode } from 'react';
import { createSignal } from '../../core/signal';
import { closeKeyboard } from '../../device/keyboard';
import { restingPages } from './resting';

/** One open sheet, dialog or menu. */
export type Layer = {
  id: number;
  /** The page that it is, or that it was opened from. */
  page: number | null;
  node: ReactNode;
  /** Takes the whole app; what lies below it is out of reach. */
  modal: boolean;
  /** Leaves nothing of what lies below in sight. */
  covers: boolean;
  leaving: boolean;
};

/** How long a layer stays on screen after its owner has let it go. */
const LEAVE_MS = 220;

/** All pages but those in sight, and those that would be if the top one went: going back shows them at once. */
function pagesAtRest(open: readonly Pick<Layer, 'page' | 'covers' | 'leaving'>[]): Set<number> {
  const here = open.filter(({ page, leaving }) => page !== null && !leaving).reverse();
  const pages = [...new Set(here.map(({ page }) => page as number))];
  const covering = new Set(here.filter(({ covers }) => covers).map(({ page }) => page));
  const inSight = (top: number) => [pages[top], pages.slice(top).find((page) => covering.has(page))];
  const awake = new Set([...inSight(0), ...inSight(1)]);
  return new Set(pages.filter((page) => !awake.has(page)));
}

let all: readonly Layer[] = [];
let nextId = 1;
const ends = new Map<number, ReturnType<typeof setTimeout>>();
const changes = createSignal();

function put(next: readonly Layer[]) {
  all = next;
  restingPages.set(pagesAtRest(next));
  changes.tell();
}

/** What the host draws, in the order it opened. */
export const layers = {
  get: () => all,
  watch: changes.watch,
  newId: () => nextId++,

  show(given: Omit<Layer, 'leaving'>) {
    const { id } = given;
    clearTimeout(ends.get(id));
    ends.delete(id);
    const layer = { ...given, leaving: false };
    if (all.some((one) => one.id === id)) return put(all.map((one) => (one.id === id ? layer : one)));
    closeKeyboard();
    put([...all, layer]);
  },

  leave(id: number) {
    const layer = all.find((one) => one.id === id);
    if (!layer) return;
    const remove = () => {
      ends.delete(id);
      put(all.filter((one) => one.id !== id));
    };
    // Nobody sees it go.
    if (restingPages.has(layer.page)) return remove();
    put(all.map((one) => (one.id === id ? { ...one, leaving: true } : one)));
    ends.set(id, setTimeout(remove, LEAVE_MS + 30));
  },
};
