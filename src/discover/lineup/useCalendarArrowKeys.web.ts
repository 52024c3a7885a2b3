import { useEffect, useEffectEvent, useId } from 'react';
import { addDays } from '../../core/time/time';

const DAYS_BY_KEY: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/**
 * Moves the selected day with the arrow keys while the focus is on the days or nowhere. Returns the id of the
 * element that contains the days.
 */
export function useCalendarArrowKeys(selected: string, onSelect: (day: string) => void) {
  const id = useId();
  const onKey = useEffectEvent((event: KeyboardEvent) => {
    const step = DAYS_BY_KEY[event.key];
    const days = document.getElementById(id);
    const focusedElement = document.activeElement;
    if (
      !step ||
      !days ||
      days.closest('[inert]') ||
      event.altKey ||
      event.ctrlKey ||
      event.metaKey ||
      event.shiftKey
    )
      return;
    if (focusedElement !== document.body && !days.contains(focusedElement)) return;
    event.preventDefault();
    onSelect(addDays(selected, step));
    // The day may be in another month, which is rendered by the next frame.
    requestAnimationFrame(() =>
      document.getElementById(id)?.querySelector<HTMLElement>('[tabindex="0"]')?.focus(),
    );
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => onKey(event);
    document.addEventListener('keydown', listen);
    return () => document.removeEventListener('keydown', listen);
  }, []);
  return id;
}
