const SIDES = ['top', 'right', 'bottom', 'left'] as const;

/** How much notches and bars take of each edge: a browser tells it to style sheets alone. */
export function readSafeAreaInsets() {
  const probe = document.createElement('div');
  const padding = SIDES.map((side) => `env(safe-area-inset-${side})`).join(' ');
  probe.style.cssText = `position:fixed;visibility:hidden;padding:${padding}`;
  document.body.append(probe);
  const style = getComputedStyle(probe);
  const [top, right, bottom, left] = SIDES.map(
    (side) => Number.parseInt(style.getPropertyValue(`padding-${side}`), 10) || 0,
  );
  probe.remove();
  return { top, right, bottom, left };
}
