import { useEffect, useEffectEvent } from 'react';
import type { useWheelSteps as Native } from './useWheelSteps';

/** Time without wheel events that ends a gesture. Trackpads keep sending events after a swipe. */
const WHEEL_IDLE_MS = 140;
/** After this time, a stronger event starts a new step. */
const MIN_STEP_INTERVAL_MS = 400;
const MIN_DELTA = 4;

/** Browsers ignore a tap soon after a flick, treating it as the end of scrolling. Prevent that. */
const preventTouchDefault = (event: TouchEvent) => event.cancelable && event.preventDefault();

/** Moves one step per wheel gesture, however strong it is. */
export const useWheelSteps: typeof Native = (area, onTurn) => {
  const onStep = useEffectEvent(onTurn);
  useEffect(() => {
    const element = area.current as unknown as HTMLElement | null;
    let lastWheelAt = 0;
    let lastStepAt = 0;
    let last = 0;
    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      const { deltaY, timeStamp } = event;
      const push = Math.abs(deltaY);
      const isNew =
        timeStamp - lastWheelAt > WHEEL_IDLE_MS ||
        (timeStamp - lastStepAt > MIN_STEP_INTERVAL_MS && push > 2 * Math.max(last, MIN_DELTA));
      lastWheelAt = timeStamp;
      last = push;
      if (!isNew || push < MIN_DELTA) return;
      lastStepAt = timeStamp;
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
