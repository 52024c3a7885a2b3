const FOLLOW_UP_EVENTS = ['touchmove', 'touchend', 'touchcancel'] as const;

/**
 * Forwards touch events of removed elements to their nearest remaining ancestor. Browsers send all events of
 * a touch to the element where it started, so a swipe that starts while a tab renders would be lost.
 */
export function forwardOrphanedTouches() {
  const listenerOptions = { capture: true, passive: true };
  const onTouchStart = (start: TouchEvent) => {
    if (start.touches.length > 1) return;
    const path = start.composedPath() as Node[];
    const [target] = path;
    const forward = ({ type, touches, changedTouches }: TouchEvent) => {
      if (type !== 'touchmove')
        for (const eventType of FOLLOW_UP_EVENTS)
          target.removeEventListener(eventType, forward as EventListener, true);
      if (target.isConnected) return;
      const forwardedEvent = new TouchEvent(type, {
        bubbles: true,
        touches: [...touches],
        changedTouches: [...changedTouches],
      });
      path.find(({ isConnected }) => isConnected)?.dispatchEvent(forwardedEvent);
    };
    for (const eventType of FOLLOW_UP_EVENTS)
      target.addEventListener(eventType, forward as EventListener, listenerOptions);
  };
  document.addEventListener('touchstart', onTouchStart, listenerOptions);
}
