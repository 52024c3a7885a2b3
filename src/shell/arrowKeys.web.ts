const STEP_BY_KEY: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/** Arrow keys move the focus along a row of tabs and select the next one. */
export const arrowKeyProps = {
  onKeyDown(event: KeyboardEvent) {
    const step = STEP_BY_KEY[event.key];
    const tabs = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('[role=tab]')];
    const at = tabs.indexOf(document.activeElement as HTMLElement);
    if (!step || at < 0) return;
    event.preventDefault();
    const next = tabs[at + step];
    next?.focus();
    next?.click();
  },
};
