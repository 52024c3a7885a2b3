import { type RefObject, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { useLasting } from './resting';

/** Of each layer: where the keyboard was before it, and before the layer from which it was opened. */
const trails = new WeakMap<Element, HTMLElement[]>();
/** Layers that have left, though they may still be fading. */
const left = new WeakSet<Element>();

function stands(element: HTMLElement) {
  for (let box: Element | null = element; box; box = box.parentElement) if (left.has(box)) return false;
  return element.isConnected;
}

/** What has a name of its own within a layer: a card, a row, a section. */
const PLACE = ':is([role=article], [role=group], [role=region])[aria-label], [role=listitem]';

/** The button that opens a layer may be gone when that leaves: then the card where it stood is the next best. */
function trail(): HTMLElement[] {
  const at = document.activeElement as HTMLElement | null;
  if (!at || at === document.body) return [];
  const places = [at];
  for (let box: HTMLElement | null = at; box; box = box.parentElement) {
    const before = trails.get(box);
    if (before) return [...places, ...before];
    if (box !== at && box.matches(PLACE)) places.push(box);
  }
  return places;
}

function enter(place: HTMLElement | undefined) {
  if (place && place.tabIndex < 0) place.setAttribute('tabindex', '-1');
  place?.focus({ preventScroll: true });
}

/**
 * The button that was pressed is gone: the keyboard stays in the card where it stood, goes on at the row after one that was
 * removed, or stays in the sheet that turned to its next step.
 */
function keepInside(box: HTMLElement) {
  let at: Element | null = null;
  let places: HTMLElement[] = [];
  const note = ({ target }: FocusEvent) => {
    at = target as Element;
    places = [];
    for (let place = at.parentElement; place && place !== box; place = place.parentElement) {
      if (!place.matches(PLACE)) continue;
      const beside = place.matches('[role=listitem]')
        ? [place.nextElementSibling, place.previousElementSibling]
        : [];
      places.push(place, ...(beside.filter(Boolean) as HTMLElement[]));
    }
  };
  const change = new MutationObserver(() => {
    if (!at || at.isConnected || document.activeElement !== document.body) return;
    enter(places.find(({ isConnected }) => isConnected) ?? box);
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
export function useOpenFocus(view: RefObject<ViewInstance | null>, open: boolean) {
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
        if (lost) enter(before.find(stands));
      });
    };
  });
}
