const STEP: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/** A row of choices is one stop for the keyboard: arrow keys walk through it, the space bar chooses. */
export const choiceKeys = {
  onKeyDown(event: KeyboardEvent) {
    const radios = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('[role=radio]')];
    const at = radios.indexOf(document.activeElement as HTMLElement);
    const step = STEP[event.key];
    if (at < 0 || (!step && event.key !== ' ')) return;
    event.preventDefault();
    if (!step) return radios[at].click();
    const next = radios[at + step];
    if (!next) return;
    radios[at].tabIndex = -1;
    next.tabIndex = 0;
    next.focus();
  },
};

/** Where the keyboard enters a row of choices. */
export const tabStop = (isStop: boolean): 0 | -1 | undefined => (isStop ? 0 : -1);
