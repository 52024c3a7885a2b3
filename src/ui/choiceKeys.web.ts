const STEP: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

const CHOICES = '[role=radio], [role=tab], [role=button]';

/** A row of choices is one stop for the keyboard: arrow keys walk through it, the space bar chooses. */
export const choiceKeys = {
  onKeyDown(event: KeyboardEvent) {
    const choices = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(CHOICES)];
    const at = choices.indexOf(document.activeElement as HTMLElement);
    const step = STEP[event.key];
    if (at < 0 || !step) return;
    event.preventDefault();
    const next = choices[at + step];
    if (!next) return;
    choices[at].tabIndex = -1;
    next.tabIndex = 0;
    next.focus();
  },
};

/** Where the keyboard enters a row of choices. */
export const tabStop = (isStop: boolean): 0 | -1 | undefined => (isStop ? 0 : -1);
