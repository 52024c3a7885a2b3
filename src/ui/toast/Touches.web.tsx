import { type ReactNode, useEffect, useEffectEvent } from 'react';

const HEARD = ['pointerdown', 'wheel'] as const;

/** Hears each press and turn of the wheel on its way to what it is meant for. */
export function Touches({ onTouch, children }: { onTouch: () => void; children: ReactNode }) {
  const touch = useEffectEvent(onTouch);
  useEffect(() => {
    const hear = () => touch();
    for (const name of HEARD) window.addEventListener(name, hear, { capture: true, passive: true });
    return () => {
      for (const name of HEARD) window.removeEventListener(name, hear, { capture: true });
    };
  }, []);
  return children;
}
