import type { GestureResponderEvent } from 'react-native';

/** Lifting the finger after a long press is no tap on what has opened under it: a browser would make one of it. */
export function ignoreLongPressRelease({ nativeEvent }: GestureResponderEvent) {
  if (!('touches' in nativeEvent) || (nativeEvent as unknown as Event).type !== 'touchstart') return;
  const listening = new AbortController();
  const settings = { capture: true, passive: false, signal: listening.signal };
  const end = (event: TouchEvent) => {
    if (event.type === 'touchend') event.preventDefault();
    listening.abort();
  };
  for (const name of ['touchend', 'touchcancel', 'touchstart'] as const)
    document.addEventListener(name, end, settings);
}
