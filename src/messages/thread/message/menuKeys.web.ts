import type { FocusEvent, KeyboardEvent, MouseEvent } from 'react';

const MESSAGE = '[aria-roledescription=message]';
/** What a right click belongs to already. */
const OWN_MENU = 'a';
const STEP: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };

/** Right click, Enter and the keyboard's menu key open a message's menu. */
export const menuKeys = (open: () => void): object => ({
  tabIndex: -1,
  onContextMenu(event: MouseEvent) {
    const picked = getSelection();
    if ((event.target as Element).closest(OWN_MENU) || (picked && !picked.isCollapsed)) return;
    event.preventDefault();
    open();
  },
  onKeyDown(event: KeyboardEvent) {
    if (event.target !== event.currentTarget || !['Enter', ' ', 'ContextMenu'].includes(event.key)) return;
    event.preventDefault();
    open();
  },
});

/** From top to bottom: the list uses its places again in any order. */
const messagesIn = (box: Element) =>
  [...box.querySelectorAll<HTMLElement>(MESSAGE)]
    .map((view) => ({ view, top: view.getBoundingClientRect().top }))
    .sort((one, other) => one.top - other.top)
    .map(({ view }) => view);

const letIn = (box: HTMLElement, tabIndex: number) => {
  box.tabIndex = tabIndex;
  (box.lastElementChild as HTMLElement).tabIndex = tabIndex;
};

/** Whoever comes back from the input meets the list here. */
export const listEnd: object = { tabIndex: 0 };

/**
 * The list as one stop of the keyboard: from either side it enters at the newest message, arrow keys walk through
 * them. `listEnd` is its last view.
 */
export const listKeys: object = {
  tabIndex: 0,
  onFocus({ target, currentTarget: box }: FocusEvent<HTMLElement>) {
    if (target !== box && target !== box.lastElementChild) return;
    messagesIn(box).at(-1)?.focus();
    // Both ways lead out of the list, not into it again.
    letIn(box, -1);
  },
  onBlur({ relatedTarget, currentTarget: box }: FocusEvent<HTMLElement>) {
    if (!box.contains(relatedTarget)) letIn(box, 0);
  },
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = STEP[event.key];
    const messages = step ? messagesIn(event.currentTarget) : [];
    const at = messages.indexOf((event.target as Element).closest<HTMLElement>(MESSAGE)!);
    if (at < 0) return;
    event.preventDefault();
    messages[at + step]?.focus();
  },
};

/** Under a finger a long press opens the menu and picks no letters. */
export const noPicking: object = matchMedia('(hover: hover)').matches
  ? {}
  : { userSelect: 'none', WebkitTouchCallout: 'none' };
