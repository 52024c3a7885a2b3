/**
 * Whether a finger that moves by `dx` scrolls a strip under it. The browser tells of the scrolling late: a quick
 * flick is over by then.
 */
export function scrollsAside(under: unknown, dx: number) {
  for (let at = under instanceof Element ? under : null; at; at = at.parentElement) {
    const room = dx > 0 ? at.scrollLeft : at.scrollWidth - at.clientWidth - at.scrollLeft;
    if (room > 1 && /auto|scroll/.test(getComputedStyle(at).overflowX)) return true;
  }
  return false;
}
