import { backStack } from './backStack';

/**
 * Escape and the browser's back button close what is open. While something is open, one entry of
 * our own lies on top of the browser's history, so that going back leaves the address as it is.
 */
export function listenForBack() {
  let marked = false;
  let leaving = false;

  const settle = () => {
    if (leaving) return;
    if (backStack.size > 0 && !marked) {
      marked = true;
      history.pushState({ ...history.state, overlay: true }, '');
    } else if (backStack.size === 0 && marked) {
      // A sheet that opens in the same breath takes over the entry.
      setTimeout(() => {
        if (backStack.size > 0 || !marked || leaving) return;
        if (history.state?.overlay) {
          leaving = true;
          history.back();
        } else marked = false;
      }, 50);
    }
  };

  const onPop = () => {
    if (leaving) {
      leaving = false;
      marked = false;
    } else if (marked) {
      marked = false;
      backStack.pop();
    }
    settle();
  };

  const onKey = (event: KeyboardEvent) => {
    if (event.key === 'Escape' && !event.defaultPrevented && !event.isComposing && backStack.pop()) {
      event.preventDefault();
    }
  };

  const stop = backStack.watch(settle);
  window.addEventListener('popstate', onPop);
  window.addEventListener('keydown', onKey);
  return () => {
    stop();
    window.removeEventListener('popstate', onPop);
    window.removeEventListener('keydown', onKey);
  };
}
