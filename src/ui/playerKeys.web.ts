import { useEffect, useEffectEvent, useRef } from 'react';
import type { usePlayerKeys as Native, PlayerKeys } from './playerKeys';

const FIELDS = 'input, textarea, [contenteditable]';
/** Arrow keys walk through them. */
const CHOICES = '[role=tablist], [role=radiogroup]';

/** Keys lead through what plays: wherever the keyboard is, or in one area and while nobody has led it elsewhere. */
export const usePlayerKeys: typeof Native = (on, keys: PlayerKeys, area) => {
  /** A button that was clicked has the keyboard as well, but nobody means it with the space bar. */
  const walksByKeys = useRef(false);
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === 'Tab') walksByKeys.current = true;
    const target = event.target as HTMLElement;
    const place = area?.current as HTMLElement | null | undefined;
    const isElsewhere =
      !!place && target !== document.body && (!place.contains(target) || !!target.closest(CHOICES));
    if (isElsewhere && (walksByKeys.current || target.matches(FIELDS))) return;
    const isForButton = event.key === ' ' && walksByKeys.current && target.matches('button, [role=button]');
    const deed = keys[event.key];
    if (!deed || isForButton || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) deed();
  });
  useEffect(() => {
    if (!on) return;
    walksByKeys.current = !!document.activeElement?.matches(':focus-visible');
    const onKey = (event: KeyboardEvent) => press(event);
    const onPointer = () => {
      walksByKeys.current = false;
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
