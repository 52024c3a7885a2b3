const STEP_BY_KEY: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

const CHOICE_SELECTOR = '[role=radio], [role=tab], [role=button]';

/** A row of choices is one stop for the keyboard: arrow keys walk through it, the space bar chooses. */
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

/** Where the keyboard enters a row of choices. */
export const rovingTabIndex = (isStop: boolean): 0 | -1 | undefined => (isStop ? 0 : -1);
