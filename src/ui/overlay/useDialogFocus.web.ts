import { type RefObject, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { useEffectAcrossHide } from './suspendedPages';

/** Of each layer: where the keyboard was before it, and before the layer from which it was opened. */
const returnTargets = new WeakMap<Element, HTMLElement[]>();
/** Layers that have left, though they may still be fading. */
const closedLayers = new WeakSet<Element>();

function isFocusable(element: HTMLElement) {
  for (let box: Element | null = element; box; box = box.parentElement)
    if (closedLayers.has(box)) return false;
  return element.isConnected;
}

/** What has a name of its own within a layer: a card, a row, a section. */
const CONTAINER_SELECTOR = ':is([role=article], [role=group], [role=region])[aria-label], [role=listitem]';

/** The button that opens a layer may be gone when that leaves: then the card where it stood is the next best. */
function returnTargetsOf(): HTMLElement[] {
  const focused = document.activeElement as HTMLElement | null;
  if (!focused || focused === document.body) return [];
  const candidates = [focused];
  for (let box: HTMLElement | null = focused; box; box = box.parentElement) {
    const before = returnTargets.get(box);
    if (before) return [...candidates, ...before];
    if (box !== focused && box.matches(CONTAINER_SELECTOR)) candidates.push(box);
  }
  return candidates;
}

function moveFocusTo(element: HTMLElement | undefined) {
  if (element && element.tabIndex < 0) element.setAttribute('tabindex', '-1');
  element?.focus({ preventScroll: true });
}

/**
 * The button that was pressed is gone: the keyboard stays in the card where it stood, goes on at the row after one that was
 * removed, or stays in the sheet that turned to its next step.
 */
function keepFocusInside(box: HTMLElement) {
  let focused: Element | null = null;
  let candidates: HTMLElement[] = [];
  const rememberFocus = ({ target }: FocusEvent) => {
    focused = target as Element;
    candidates = [];
    for (
      let container = focused.parentElement;
      container && container !== box;
      container = container.parentElement
    ) {
      if (!container.matches(CONTAINER_SELECTOR)) continue;
      const neighbors = container.matches('[role=listitem]')
        ? [container.nextElementSibling, container.previousElementSibling]
        : [];
      candidates.push(container, ...(neighbors.filter(Boolean) as HTMLElement[]));
    }
  };
  const observer = new MutationObserver(() => {
    if (!focused || focused.isConnected || document.activeElement !== document.body) return;
    moveFocusTo(candidates.find(({ isConnected }) => isConnected) ?? box);
  });
  box.addEventListener('focusin', rememberFocus);
  observer.observe(box, { childList: true, subtree: true });
  return () => {
    box.removeEventListener('focusin', rememberFocus);
    observer.disconnect();
  };
}

/**
 * Moves the keyboard into a layer that opens, and back to where it was when the layer leaves. A layer that took the place
 * of another leads back to where that one was opened.
 */
export function useDialogFocus(view: RefObject<ViewInstance | null>, open: boolean) {
  const [previousFocus] = useState(returnTargetsOf);
  useEffectAcrossHide(open, () => {
    const box = view.current as unknown as HTMLElement | null;
    if (box) {
      returnTargets.set(box, previousFocus);
      closedLayers.delete(box);
    }
    const stopKeeping = box && keepFocusInside(box);
    if (box && !box.contains(document.activeElement)) box.focus({ preventScroll: true });
    return () => {
      stopKeeping?.();
      if (box) closedLayers.add(box);
      // After the shield over the page below is gone.
      setTimeout(() => {
        const isFocusLost =
          !document.activeElement ||
          document.activeElement === document.body ||
          box?.contains(document.activeElement);
        if (isFocusLost) moveFocusTo(previousFocus.find(isFocusable));
      });
    };
  });
}
