const SPACE_BAR_ROLES = ['switch', 'checkbox', 'radio'];

/**
 * Makes the space bar press switches, checkboxes and radio buttons. Browsers only do that for real buttons
 * and scroll the page otherwise.
 */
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
