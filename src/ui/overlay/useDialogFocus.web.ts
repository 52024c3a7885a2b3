import { type RefObject, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { useEffectAcrossHide } from './suspendedPages';

/**
 * Elements to focus after a layer closes, in order of preference. The targets of the layer from which it was
 * opened come last.
 */
const returnTargets = new WeakMap<Element, HTMLElement[]>();
/** Closed layers, which may still be playing their exit animation. */
const closedLayers = new WeakSet<Element>();

function isFocusable(element: HTMLElement) {
  for (let box: Element | null = element; box; box = box.parentElement)
    if (closedLayers.has(box)) return false;
  return element.isConnected;
}

/** Labelled containers within a layer, such as cards, rows and sections. */
const CONTAINER_SELECTOR = ':is([role=article], [role=group], [role=region])[aria-label], [role=listitem]';

/** Returns the focused element and its containers, in case the element is gone when the layer closes. */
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
 * Keeps the focus inside the layer if the focused element is removed: moves it to the surrounding card, the
 * next row, or the layer itself.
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
 * Moves the focus into a layer when it opens, and back when it closes. If the layer replaced another layer,
 * the focus returns to the element that opened the first one.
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
      // Wait until the page below is no longer inert.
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
