const SPACE_BAR_ROLES = ['switch', 'checkbox', 'radio'];

/** The space bar presses real buttons by itself; at whatever else it presses, it would only scroll the page. */
export function pressWithSpaceBar() {
  const onKey = (event: KeyboardEvent) => {
    const { target, key, repeat } = event;
    if (key !== ' ' || !(target instanceof HTMLElement)) return;
    if (!SPACE_BAR_ROLES.includes(target.getAttribute('role') ?? '')) return;
    event.preventDefault();
    if (!repeat) target.click();
  };
  window.addEventListener('keydown', onKey);
  return () => window.removeEventListener('keydown', onKey);
}
