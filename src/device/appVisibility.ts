import { AppState, TurboModuleRegistry } from 'react-native';
import { hasPendingRequests, trackPending } from '../core/backend/requestTimeout';
import { PLATFORM } from '../core/settings/platform';

/** Also from the start on, where the phone has started the app by itself. */
export const isAppHidden = () => AppState.currentState === 'background';

/** Tells when another app comes in front, and when this one is back; answers its own end. */
export function watchAppVisibility(onChange: (isInSight: boolean) => void) {
  const listener = AppState.addEventListener('change', (state) => onChange(state === 'active'));
  return () => listener.remove();
}

const POLL_INTERVAL_MS = 1000;
let isTaskRunning = false;

/**
 * An iPhone halts an app moments after it was left: a message sent just before, on a slow line, would go out when the app is
 * opened again. Asked, it waits for up to half a minute.
 */
async function runBackgroundTask() {
  // The module itself would end an app that was built without it, as Expo Go is.
  if (isTaskRunning || !hasPendingRequests() || !TurboModuleRegistry.get('NitroModules')) return;
  isTaskRunning = true;
  try {
    const { Video } = await import('react-native-compressor');
    await Video.activateBackgroundTask();
    // What follows an answer, as a message does its picture, has begun by the second look. Whoever is back leaves anew, with
    // another half minute.
    for (
      let idleChecks = 0;
      idleChecks < 2 && AppState.currentState !== 'active';
      idleChecks = hasPendingRequests() ? 0 : idleChecks + 1
    )
      await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL_MS));
    await Video.deactivateBackgroundTask();
  } catch {
    // The half minute was over.
  } finally {
    isTaskRunning = false;
  }
}
if (PLATFORM === 'ios')
  AppState.addEventListener('change', (state) => state !== 'active' && void runBackgroundTask());

/** The same for what begins while nobody looks: an iPhone wakes the app for an answer under a notice, and halts it at once. */
export function finishInBackground(work: Promise<unknown>) {
  void trackPending(work);
  if (PLATFORM === 'ios' && AppState.currentState !== 'active') void runBackgroundTask();
}
