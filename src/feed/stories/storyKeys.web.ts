import { useEffect, useEffectEvent, useRef } from 'react';
import type { useStoryKeys as Native } from './storyKeys';

/** Arrow keys lead through the stories, the space bar stops them. */
export const useStoryKeys: typeof Native = (on, { next, previous, pause }) => {
  /** A button that was clicked has the keyboard as well, but nobody means it with the space bar. */
  const walksByKeys = useRef(false);
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === 'Tab') walksByKeys.current = true;
    const isForButton = walksByKeys.current && (event.target as HTMLElement).matches('button, [role=button]');
    const deed = { ArrowRight: next, ArrowLeft: previous, ' ': isForButton ? undefined : pause }[event.key];
    if (!deed) return;
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) deed();
  });
  useEffect(() => {
    if (!on) return;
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
