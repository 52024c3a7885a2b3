import { backStack } from './backStack';
import { pageHistory } from './pageHistory.web';

/** Escape and the browser's back button close what is open. */
export function watchBackButton() {
  const onKey = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing && backStack.pop()) {
      event.preventDefault();
    }
  };
  // Text fields keep what is typed to themselves, so it is heard on its way there.
  const onFieldKey = (event: KeyboardEvent) => {
    if (event.target instanceof Element && event.target.matches('input, textarea')) onKey(event);
  };
  const end = pageHistory.listen();
  window.addEventListener('keydown', onKey);
  window.addEventListener('keydown', onFieldKey, true);
  return () => {
    end();
    window.removeEventListener('keydown', onKey);
    window.removeEventListener('keydown', onFieldKey, true);
  };
}
