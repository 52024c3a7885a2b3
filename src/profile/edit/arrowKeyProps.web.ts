const STEP_BY_KEY: Record<string, [right: number, below: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Props of a view whose content moves with the arrow keys. */
export const arrowKeyProps = (onMove: (right: number, below: number) => void) => ({
  tabIndex: 0 as const,
  role: 'application' as const,
  'aria-label': 'Your picture: the arrow keys move it',
  onKeyDown(event: KeyboardEvent) {
    const step = STEP_BY_KEY[event.key];
    if (!step) return;
    event.preventDefault();
    onMove(...step);
  },
});
