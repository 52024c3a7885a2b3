const STEP_BY_KEY: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

const CHOICE_SELECTOR = '[role=radio], [role=tab], [role=button]';

/** Makes a group of options a single tab stop: arrow keys move the focus, the space bar selects. */
export const arrowKeyNavigation = {
  onKeyDown(event: KeyboardEvent) {
    const choices = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(CHOICE_SELECTOR)];
    const at = choices.indexOf(document.activeElement as HTMLElement);
    const step = STEP_BY_KEY[event.key];
    if (at < 0 || !step) return;
    event.preventDefault();
    const nextChoice = choices[at + step];
    if (!nextChoice) return;
    choices[at].tabIndex = -1;
    nextChoice.tabIndex = 0;
    nextChoice.focus();
  },
};

/** Returns the tab index of an option: only one per group is reachable by Tab. */
export const rovingTabIndex = (isStop: boolean): 0 | -1 | undefined => (isStop ? 0 : -1);
