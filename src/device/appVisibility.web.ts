export const isAppHidden = () => typeof document !== 'undefined' && document.hidden;

/** Reports whether the tab is visible, on every change. Returns an unsubscribe function. */
export function watchAppVisibility(onChange: (isVisible: boolean) => void) {
  if (typeof document === 'undefined') return () => {};
  const onVisibilityChange = () => onChange(!document.hidden);
  document.addEventListener('visibilitychange', onVisibilityChange);
  return () => document.removeEventListener('visibilitychange', onVisibilityChange);
}

/** Browsers finish running requests without help. */
export const finishInBackground = (_work: Promise<unknown>) => {};
