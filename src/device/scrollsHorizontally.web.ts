/**
 * Whether a finger that moves by `dx` scrolls a strip under it. The browser tells of the scrolling late: a quick
 * flick is over by then.
 */
export function scrollsHorizontally(target: unknown, dx: number) {
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const scrollableWidth =
      dx > 0 ? element.scrollLeft : element.scrollWidth - element.clientWidth - element.scrollLeft;
    if (scrollableWidth > 1 && /auto|scroll/.test(getComputedStyle(element).overflowX)) return true;
  }
  return false;
}
