import { backStack } from './backStack';
import { pageHistory } from './pageHistory.web';

/** Closes the top layer on Escape or the browser's back button. Returns an unsubscribe function. */
export function watchBackButton() {
  const onKey = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing && backStack.pop()) {
      event.preventDefault();
    }
  };
  // React Native Web stops keyboard events in text fields, so listen in the capture phase there.
  const onFieldKey = (event: KeyboardEvent) => {
    if (event.target instanceof Element && event.target.matches('input, textarea')) onKey(event);
  };
  const unsubscribe = pageHistory.listen();
  window.addEventListener('keydown', onKey);
  window.addEventListener('keydown', onFieldKey, true);
  return () => {
    unsubscribe();
    window.removeEventListener('keydown', onKey);
    window.removeEventListener('keydown', onFieldKey, true);
  };
}
