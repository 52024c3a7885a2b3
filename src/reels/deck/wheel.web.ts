import { useEffect, useEffectEvent } from 'react';
import type { useWheel as Native } from './wheel';

/** A hand that rests this long has ended its turn: a strong one, or a finger's long run-out, tells of many steps. */
const QUIET_MS = 140;
/** From then on a stronger push than the last is a new turn. */
const AGAIN_MS = 400;
const LEAST = 4;

/** Else a browser holds a tap soon after a flick for the hand that stops the scrolling. */
const keepTouch = (event: TouchEvent) => event.cancelable && event.preventDefault();

/** One turn of the wheel is one step, however strong it is. */
export const useWheel: typeof Native = (area, onTurn) => {
  const turn = useEffectEvent(onTurn);
  useEffect(() => {
    const place = area.current as unknown as HTMLElement | null;
    let heardAt = 0;
    let turnedAt = 0;
    let last = 0;
    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      const { deltaY, timeStamp } = event;
      const push = Math.abs(deltaY);
      const isNew =
        timeStamp - heardAt > QUIET_MS ||
        (timeStamp - turnedAt > AGAIN_MS && push > 2 * Math.max(last, LEAST));
      heardAt = timeStamp;
      last = push;
      if (!isNew || push < LEAST) return;
      turnedAt = timeStamp;
      turn(deltaY > 0 ? 1 : -1);
    };
    place?.addEventListener('wheel', onWheel, { passive: false });
    place?.addEventListener('touchmove', keepTouch, { passive: false });
    return () => {
      place?.removeEventListener('wheel', onWheel);
      place?.removeEventListener('touchmove', keepTouch);
    };
  }, [area]);
};
