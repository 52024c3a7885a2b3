/** Returns the closest ancestor that scrolls vertically; null if the page itself scrolls. */
export function closestScroller(element: Element | null): HTMLElement | null {
  for (let ancestor = element?.parentElement; ancestor; ancestor = ancestor.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(ancestor).overflowY)) return ancestor;
  }
  return null;
}
