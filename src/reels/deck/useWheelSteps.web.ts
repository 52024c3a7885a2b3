import { useEffect, useEffectEvent } from 'react';
import type { useWheelSteps as Native } from './useWheelSteps';

/** A hand that rests this long has ended its turn: a strong one, or a finger's long run-out, tells of many steps. */
const WHEEL_IDLE_MS = 140;
/** From then on a stronger push than the last is a new turn. */
const MIN_STEP_INTERVAL_MS = 400;
const MIN_DELTA = 4;

/** Else a browser holds a tap soon after a flick for the hand that stops the scrolling. */
const preventTouchDefault = (event: TouchEvent) => event.cancelable && event.preventDefault();

/** One turn of the wheel is one step, however strong it is. */
export const useWheelSteps: typeof Native = (area, onTurn) => {
  const onStep = useEffectEvent(onTurn);
  useEffect(() => {
    const element = area.current as unknown as HTMLElement | null;
    let heardAt = 0;
    let turnedAt = 0;
    let last = 0;
    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      const { deltaY, timeStamp } = event;
      const push = Math.abs(deltaY);
      const isNew =
        timeStamp - heardAt > WHEEL_IDLE_MS ||
        (timeStamp - turnedAt > MIN_STEP_INTERVAL_MS && push > 2 * Math.max(last, MIN_DELTA));
      heardAt = timeStamp;
      last = push;
      if (!isNew || push < MIN_DELTA) return;
      turnedAt = timeStamp;
      onStep(deltaY > 0 ? 1 : -1);
    };
    element?.addEventListener('wheel', onWheel, { passive: false });
    element?.addEventListener('touchmove', preventTouchDefault, { passive: false });
    return () => {
      element?.removeEventListener('wheel', onWheel);
      element?.removeEventListener('touchmove', preventTouchDefault);
    };
  }, [area]);
};
