import type { FocusEvent, KeyboardEvent, MouseEvent } from 'react';

const MESSAGE_SELECTOR = '[aria-roledescription=message]';
/** Links keep the browser's context menu. */
const NATIVE_MENU_SELECTOR = 'a';
const STEP_BY_KEY: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 };

/** Right click, Enter and the menu key open a message's menu. */
export const messageKeyboardProps = (open: () => void): object => ({
  tabIndex: -1,
  onContextMenu(event: MouseEvent) {
    const selection = getSelection();
    if ((event.target as Element).closest(NATIVE_MENU_SELECTOR) || (selection && !selection.isCollapsed))
      return;
    event.preventDefault();
    open();
  },
  onKeyDown(event: KeyboardEvent) {
    if (event.target !== event.currentTarget || !['Enter', ' ', 'ContextMenu'].includes(event.key)) return;
    event.preventDefault();
    open();
  },
});

/** Returns the message elements sorted by position, because the list recycles its DOM nodes in any order. */
const messageElementsIn = (box: Element) =>
  [...box.querySelectorAll<HTMLElement>(MESSAGE_SELECTOR)]
    .map((view) => ({ view, top: view.getBoundingClientRect().top }))
    .sort((a, b) => a.top - b.top)
    .map(({ view }) => view);

const setTabIndex = (box: HTMLElement, tabIndex: number) => {
  box.tabIndex = tabIndex;
  (box.lastElementChild as HTMLElement).tabIndex = tabIndex;
};

/** Focus target when tabbing back from the input. */
export const messageListEndProps: object = { tabIndex: 0 };

/**
 * Makes the list a single tab stop: focus enters at the newest message, and arrow keys move between messages.
 * `messageListEndProps` belongs to its last view.
 */
export const messageListKeyboardProps: object = {
  tabIndex: 0,
  onFocus({ target, currentTarget: box }: FocusEvent<HTMLElement>) {
    if (target !== box && target !== box.lastElementChild) return;
    messageElementsIn(box).at(-1)?.focus();
    // Make the list and its last view unfocusable, so that Tab leaves the list.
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

/** Touch: a long press opens the menu, so disable text selection. */
export const noTextSelection: object = matchMedia('(hover: hover)').matches
  ? {}
  : { userSelect: 'none', WebkitTouchCallout: 'none' };
