import { type ReactNode, useEffect, useEffectEvent } from 'react';

const TOUCH_EVENTS = ['pointerdown', 'wheel'] as const;

/** Hears each press and turn of the wheel on its way to what it is meant for. */
export function TouchObserver({ onTouch, children }: { onTouch: () => void; children: ReactNode }) {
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
