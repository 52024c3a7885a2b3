import { useEffect, useEffectEvent, useRef } from 'react';
import type { usePlayerKeys as Native, PlayerKeys } from './playerKeys';

const FIELD_SELECTOR = 'input, textarea, [contenteditable]';
/** Arrow keys move the focus inside these groups. */
const CHOICE_GROUP_SELECTOR = '[role=tablist], [role=radiogroup]';

/**
 * Handles keyboard shortcuts while `isEnabled` is true. With `area`, ignores them after the user has moved
 * the focus out of the area by keyboard.
 */
export const usePlayerKeys: typeof Native = (isEnabled, keys: PlayerKeys, area) => {
  /**
   * True if the focus was set by keyboard. After a mouse click on a button, the space bar is a shortcut and
   * doesn't press the button again.
   */
  const isKeyboardFocus = useRef(false);
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === 'Tab') isKeyboardFocus.current = true;
    const target = event.target as HTMLElement;
    const areaElement = area?.current as HTMLElement | null | undefined;
    const isElsewhere =
      !!areaElement &&
      target !== document.body &&
      (!areaElement.contains(target) || !!target.closest(CHOICE_GROUP_SELECTOR));
    if (isElsewhere && (isKeyboardFocus.current || target.matches(FIELD_SELECTOR))) return;
    const isForButton =
      event.key === ' ' && isKeyboardFocus.current && target.matches('button, [role=button]');
    const action = keys[event.key];
    if (!action || isForButton || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) action();
  });
  useEffect(() => {
    if (!isEnabled) return;
    isKeyboardFocus.current = !!document.activeElement?.matches(':focus-visible');
    const onKey = (event: KeyboardEvent) => handleKey(event);
    const onPointer = () => {
      isKeyboardFocus.current = false;
    };
    // Capture phase: handle the key before the focused button does.
    window.addEventListener('keydown', onKey, true);
    window.addEventListener('pointerdown', onPointer, true);
    return () => {
      window.removeEventListener('keydown', onKey, true);
      window.removeEventListener('pointerdown', onPointer, true);
    };
  }, [isEnabled]);
};
