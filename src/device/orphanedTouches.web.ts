const FOLLOW_UP_EVENTS = ['touchmove', 'touchend', 'touchcancel'] as const;

/**
 * A browser tells of a finger where it came down, even when that place has left the page: then nobody hears of it.
 * Now what it lay in is told. Without this, a swipe over a tab that is just coming leads nowhere.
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
