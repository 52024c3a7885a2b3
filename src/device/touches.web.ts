const GOES_ON = ['touchmove', 'touchend', 'touchcancel'] as const;

/**
 * A browser tells of a finger where it came down, even when that place has left the page: then nobody hears of it.
 * Now what it lay in is told. Without this, a swipe over a tab that is just coming leads nowhere.
 */
export function followTouches() {
  const listening = { capture: true, passive: true };
  const follow = (start: TouchEvent) => {
    if (start.touches.length > 1) return;
    const places = start.composedPath() as Node[];
    const [place] = places;
    const tell = ({ type, touches, changedTouches }: TouchEvent) => {
      if (type !== 'touchmove')
        for (const each of GOES_ON) place.removeEventListener(each, tell as EventListener, true);
      if (place.isConnected) return;
      const told = new TouchEvent(type, {
        bubbles: true,
        touches: [...touches],
        changedTouches: [...changedTouches],
      });
      places.find(({ isConnected }) => isConnected)?.dispatchEvent(told);
    };
    for (const each of GOES_ON) place.addEventListener(each, tell as EventListener, listening);
  };
  document.addEventListener('touchstart', follow, listening);
}
