/** The box around an element that scrolls up and down; null where the page itself does. */
export function scrollerOf(element: Element | null): HTMLElement | null {
  for (let up = element?.parentElement; up; up = up.parentElement) {
    if (/auto|scroll/.test(getComputedStyle(up).overflowY)) return up;
  }
  return null;
}
