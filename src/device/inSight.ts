import { AppState, TurboModuleRegistry } from 'react-native';
import { isWaiting, waitFor } from '../core/backend/patience';
import { PLATFORM } from '../core/settings/platform';

/** Also from the start on, where the phone has started the app by itself. */
export const isUnseen = () => AppState.currentState === 'background';

/** Tells when another app comes in front, and when this one is back; answers its own end. */
export function watchInSight(onChange: (isInSight: boolean) => void) {
  const listener = AppState.addEventListener('change', (state) => onChange(state === 'active'));
  return () => listener.remove();
}

const LOOK_MS = 1000;
let isFinishing = false;

/**
 * An iPhone halts an app moments after it was left: a message sent just before, on a slow line, would go out when the app is
 * opened again. Asked, it waits for up to half a minute.
 */
async function finish() {
  // The module itself would end an app that was built without it, as Expo Go is.
  if (isFinishing || !isWaiting() || !TurboModuleRegistry.get('NitroModules')) return;
  isFinishing = true;
  try {
    const { Video } = await import('react-native-compressor');
    await Video.activateBackgroundTask();
    // What follows an answer, as a message does its picture, has begun by the second look. Whoever is back leaves anew, with
    // another half minute.
    for (let quiet = 0; quiet < 2 && AppState.currentState !== 'active'; quiet = isWaiting() ? 0 : quiet + 1)
      await new Promise((resolve) => setTimeout(resolve, LOOK_MS));
    await Video.deactivateBackgroundTask();
  } catch {
    // The half minute was over.
  } finally {
    isFinishing = false;
  }
}
if (PLATFORM === 'ios') AppState.addEventListener('change', (state) => state !== 'active' && void finish());

/** The same for what begins while nobody looks: an iPhone wakes the app for an answer under a notice, and halts it at once. */
export function finishUnseen(work: Promise<unknown>) {
  void waitFor(work);
  if (PLATFORM === 'ios' && AppState.currentState !== 'active') void finish();
}
