import { backStack } from './backStack';
import { pageHistory } from './pageHistory.web';

/** Escape and the browser's back button close what is open. */
export function listenForBack() {
  const onKey = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing && backStack.pop()) {
      event.preventDefault();
    }
  };
  const end = pageHistory.listen();
  window.addEventListener('keydown', onKey);
  return () => {
    end();
    window.removeEventListener('keydown', onKey);
  };
}
