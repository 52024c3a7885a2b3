const STEP_BY_KEY: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

const CHOICE_SELECTOR = '[role=radio], [role=tab], [role=button]';

/** Makes a group of options a single tab stop: arrow keys move the focus, the space bar selects. */
export const arrowKeyNavigation = {
  onKeyDown(event: KeyboardEvent) {
    const choices = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(CHOICE_SELECTOR)];
    const focusedIndex = choices.indexOf(document.activeElement as HTMLElement);
    const step = STEP_BY_KEY[event.key];
    if (focusedIndex < 0 || !step) return;
    event.preventDefault();
    const nextChoice = choices[focusedIndex + step];
    if (!nextChoice) return;
    choices[focusedIndex].tabIndex = -1;
    nextChoice.tabIndex = 0;
    nextChoice.focus();
  },
};

/** Returns the tab index of an option. The Tab key reaches only one option per group. */
export const rovingTabIndex = (isTabStop: boolean): 0 | -1 | undefined => (isTabStop ? 0 : -1);
