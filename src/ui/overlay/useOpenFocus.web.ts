import { type RefObject, useState } from 'react';
import type { View } from 'react-native';
import { useLasting } from './resting';

/** Of each layer: where the keyboard was before it, and before the layer from which it was opened. */
const trails = new WeakMap<Element, HTMLElement[]>();
/** Layers that have left, though they may still be fading. */
const left = new WeakSet<Element>();

function stands(element: HTMLElement) {
  for (let box: Element | null = element; box; box = box.parentElement) if (left.has(box)) return false;
  return element.isConnected;
}

function trail(): HTMLElement[] {
  const at = document.activeElement as HTMLElement | null;
  if (!at || at === document.body) return [];
  for (let box: Element | null = at; box; box = box.parentElement) {
    const before = trails.get(box);
    if (before) return [at, ...before];
  }
  return [at];
}

/** A sheet turns to its next step, and the button that led there is gone: the keyboard stays in the sheet. */
function keepInside(box: HTMLElement) {
  let at: Element | null = null;
  const note = ({ target }: FocusEvent) => {
    at = target as Element;
  };
  const change = new MutationObserver(() => {
    if (at && !at.isConnected && document.activeElement === document.body) box.focus({ preventScroll: true });
  });
  box.addEventListener('focusin', note);
  change.observe(box, { childList: true, subtree: true });
  return () => {
    box.removeEventListener('focusin', note);
    change.disconnect();
  };
}

/**
 * Moves the keyboard into a layer that opens, and back to where it was when the layer leaves. A layer that took the place
 * of another leads back to where that one was opened.
 */
export function useOpenFocus(view: RefObject<View | null>, open: boolean) {
  const [before] = useState(trail);
  useLasting(open, () => {
    const box = view.current as unknown as HTMLElement | null;
    if (box) {
      trails.set(box, before);
      left.delete(box);
    }
    const release = box && keepInside(box);
    if (box && !box.contains(document.activeElement)) box.focus({ preventScroll: true });
    return () => {
      release?.();
      if (box) left.add(box);
      // After the shield over the page below is gone.
      setTimeout(() => {
        const lost =
          !document.activeElement ||
          document.activeElement === document.body ||
          box?.contains(document.activeElement);
        if (lost) before.find(stands)?.focus({ preventScroll: true });
      });
    };
  });
}
