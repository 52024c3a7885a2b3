import { useEffect, useEffectEvent, useRef } from 'react';
import type { usePlayerKeys as Native, PlayerKeys } from './playerKeys';

const FIELD_SELECTOR = 'input, textarea, [contenteditable]';
/** Arrow keys walk through them. */
const CHOICE_GROUP_SELECTOR = '[role=tablist], [role=radiogroup]';

/** Keys lead through what plays: wherever the keyboard is, or in one area and while nobody has led it elsewhere. */
export const usePlayerKeys: typeof Native = (on, keys: PlayerKeys, area) => {
  /** A button that was clicked has the keyboard as well, but nobody means it with the space bar. */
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
    if (!on) return;
    isKeyboardFocus.current = !!document.activeElement?.matches(':focus-visible');
    const onKey = (event: KeyboardEvent) => handleKey(event);
    const onPointer = () => {
      isKeyboardFocus.current = false;
    };
    // Before the button hears of it.
    window.addEventListener('keydown', onKey, true);
    window.addEventListener('pointerdown', onPointer, true);
    return () => {
      window.removeEventListener('keydown', onKey, true);
      window.removeEventListener('pointerdown', onPointer, true);
    };
  }, [on]);
};
