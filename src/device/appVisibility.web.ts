export const isAppHidden = () => typeof document !== 'undefined' && document.hidden;

/** Tells when another tab or app comes in front, and when this one is back; answers its own end. */
export function watchAppVisibility(onChange: (isInSight: boolean) => void) {
  if (typeof document === 'undefined') return () => {};
  const onVisibilityChange = () => onChange(!document.hidden);
  document.addEventListener('visibilitychange', onVisibilityChange);
  return () => document.removeEventListener('visibilitychange', onVisibilityChange);
}

/** Browsers let it end by itself. */
export const finishInBackground = (_work: Promise<unknown>) => {};
