import { AppState } from 'react-native';

/** Tells when another app comes in front, and when this one is back; answers its own end. */
export function watchInSight(onChange: (isInSight: boolean) => void) {
  const listener = AppState.addEventListener('change', (state) => onChange(state === 'active'));
  return () => listener.remove();
}
