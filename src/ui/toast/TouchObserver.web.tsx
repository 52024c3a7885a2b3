/*
 * Reports presses and wheel turns through window listeners, without adding an element around the
 * children.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react';

const TOUCH_EVENTS = ['pointerdown', 'wheel'] as const;

/** Observes all presses and mouse wheel events without handling them. */
export function TouchObserver({ onTouch, children }: { onTouch: () => void; children: ReactNode }) {
  // Calls the latest `onTouch`, so the listeners can stay registered from mount to unmount. They
  // listen in the capture phase, before handlers further down can stop the event.
  const touch = useEffectEvent(onTouch);
  useEffect(() => {
    const onEvent = () => touch();
    for (const name of TOUCH_EVENTS) window.addEventListener(name, onEvent, { capture: true, passive: true });
    return () => {
      for (const name of TOUCH_EVENTS) window.removeEventListener(name, onEvent, { capture: true });
    };
  }, []);
  return children;
}
