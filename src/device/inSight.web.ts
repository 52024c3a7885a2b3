export const isUnseen = () => typeof document !== 'undefined' && document.hidden;

/** Tells when another tab or app comes in front, and when this one is back; answers its own end. */
export function watchInSight(onChange: (isInSight: boolean) => void) {
  if (typeof document === 'undefined') return () => {};
  const look = () => onChange(!document.hidden);
  document.addEventListener('visibilitychange', look);
  return () => document.removeEventListener('visibilitychange', look);
}

/** Browsers let it end by itself. */
export const finishUnseen = (_work: Promise<unknown>) => {};
