import type { ReactNode } from 'react';
import { createSignal } from '../../core/signal';
import { dismissKeyboard } from '../../device/keyboard';
import { suspendedPages } from './suspendedPages';

/** An open sheet, dialog or menu. */
export type Layer = {
  id: number;
  /**
   * Id of the page to which the layer belongs: its own if it is a page, otherwise that of the page from which
   * it was opened.
   */
  page: number | null;
  node: ReactNode;
  /** Blocks the rest of the app. */
  modal: boolean;
  /** Hides all layers below completely. */
  covers: boolean;
  leaving: boolean;
};

const LAYER_EXIT_MS = 220;

/**
 * Returns the pages to suspend: all except the visible ones and those that become visible when the top page
 * closes.
 */
function pagesToSuspend(open: readonly Pick<Layer, 'page' | 'covers' | 'leaving'>[]): Set<number> {
  const openLayers = open.filter(({ page, leaving }) => page !== null && !leaving).reverse();
  const pages = [...new Set(openLayers.map(({ page }) => page as number))];
  const coveringPages = new Set(openLayers.filter(({ covers }) => covers).map(({ page }) => page));
  const visiblePages = (top: number) => [
    pages[top],
    pages.slice(top).find((page) => coveringPages.has(page)),
  ];
  const activePages = new Set([...visiblePages(0), ...visiblePages(1)]);
  return new Set(pages.filter((page) => !activePages.has(page)));
}

let all: readonly Layer[] = [];
let nextId = 1;
const removalTimers = new Map<number, ReturnType<typeof setTimeout>>();
const changes = createSignal();

function setLayers(next: readonly Layer[]) {
  all = next;
  suspendedPages.set(pagesToSuspend(next));
  changes.emit();
}

/** The layers that the overlay host renders, in the order they opened. */
export const layers = {
  get: () => all,
  watch: changes.watch,
  newId: () => nextId++,

  show(newLayer: Omit<Layer, 'leaving'>) {
    const { id } = newLayer;
    clearTimeout(removalTimers.get(id));
    removalTimers.delete(id);
    const layer = { ...newLayer, leaving: false };
    if (all.some((other) => other.id === id))
      return setLayers(all.map((other) => (other.id === id ? layer : other)));
    dismissKeyboard();
    setLayers([...all, layer]);
  },

  leave(id: number) {
    const layer = all.find((other) => other.id === id);
    if (!layer) return;
    const remove = () => {
      removalTimers.delete(id);
      setLayers(all.filter((other) => other.id !== id));
    };
    // Suspended layers are invisible, so skip the exit animation.
    if (suspendedPages.has(layer.page)) return remove();
    setLayers(all.map((other) => (other.id === id ? { ...other, leaving: true } : other)));
    removalTimers.set(id, setTimeout(remove, LAYER_EXIT_MS + 30));
  },
};
