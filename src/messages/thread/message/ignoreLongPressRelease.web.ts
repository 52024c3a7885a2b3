import type { GestureResponderEvent } from 'react-native';

/** Browsers turn the release of a long press into a click on the menu that has just opened. Prevent it. */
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
