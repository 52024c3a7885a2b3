/**
 * Order of the CSS `padding` shorthand; the destructuring below relies on it too.
 */
const SIDES = ['top', 'right', 'bottom', 'left'] as const;

/** Returns the safe area insets, which browsers expose only through CSS. */
export function readSafeAreaInsets() {
  // Has to be in the document while it is measured, because the computed padding is what resolves
  // `env()` to pixels.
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
