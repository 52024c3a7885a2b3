import type { FocusEvent, KeyboardEvent, MouseEvent } from 'react';

const MESSAGE_SELECTOR = '[aria-roledescription=message]';
/** What a right click belongs to already. */
const NATIVE_MENU_SELECTOR = 'a';
const STEP_BY_KEY: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };

/** Right click, Enter and the keyboard's menu key open a message's menu. */
export const messageKeyboardProps = (open: () => void): object => ({
  tabIndex: -1,
  onContextMenu(event: MouseEvent) {
    const picked = getSelection();
    if ((event.target as Element).closest(NATIVE_MENU_SELECTOR) || (picked && !picked.isCollapsed)) return;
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
const messageElementsIn = (box: Element) =>
  [...box.querySelectorAll<HTMLElement>(MESSAGE_SELECTOR)]
    .map((view) => ({ view, top: view.getBoundingClientRect().top }))
    .sort((a, b) => a.top - b.top)
    .map(({ view }) => view);

const setTabIndex = (box: HTMLElement, tabIndex: number) => {
  box.tabIndex = tabIndex;
  (box.lastElementChild as HTMLElement).tabIndex = tabIndex;
};

/** Whoever comes back from the input meets the list here. */
export const messageListEndProps: object = { tabIndex: 0 };

/**
 * The list as one stop of the keyboard: from either side it enters at the newest message, arrow keys walk through
 * them. `listEnd` is its last view.
 */
export const messageListKeyboardProps: object = {
  tabIndex: 0,
  onFocus({ target, currentTarget: box }: FocusEvent<HTMLElement>) {
    if (target !== box && target !== box.lastElementChild) return;
    messageElementsIn(box).at(-1)?.focus();
    // Both ways lead out of the list, not into it again.
    setTabIndex(box, -1);
  },
  onBlur({ relatedTarget, currentTarget: box }: FocusEvent<HTMLElement>) {
    if (!box.contains(relatedTarget)) setTabIndex(box, 0);
  },
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = STEP_BY_KEY[event.key];
    const messages = step ? messageElementsIn(event.currentTarget) : [];
    const at = messages.indexOf((event.target as Element).closest<HTMLElement>(MESSAGE_SELECTOR)!);
    if (at < 0) return;
    event.preventDefault();
    messages[at + step]?.focus();
  },
};

/** Under a finger a long press opens the menu and picks no letters. */
export const noTextSelection: object = matchMedia('(hover: hover)').matches
  ? {}
  : { userSelect: 'none', WebkitTouchCallout: 'none' };
