/**
 * Returns whether a horizontal swipe by `dx` scrolls an element under the finger. Browsers report the scroll
 * too late for quick swipes.
 */
export function scrollsHorizontally(target: unknown, dx: number) {
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const scrollableWidth =
      dx > 0 ? element.scrollLeft : element.scrollWidth - element.clientWidth - element.scrollLeft;
    if (scrollableWidth > 1 && /auto|scroll/.test(getComputedStyle(element).overflowX)) return true;
  }
  return false;
}
