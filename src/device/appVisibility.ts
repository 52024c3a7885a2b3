import { AppState, TurboModuleRegistry } from 'react-native';
import { hasPendingRequests, trackPending } from '../core/backend/requestTimeout';
import { PLATFORM } from '../core/settings/platform';

/** Returns whether the app is in the background, even if the system launched it there. */
export const isAppHidden = () => AppState.currentState === 'background';

/** Reports whether the app is in the foreground, on every change. Returns an unsubscribe function. */
export function watchAppVisibility(onChange: (isVisible: boolean) => void) {
  const listener = AppState.addEventListener('change', (state) => onChange(state === 'active'));
  return () => listener.remove();
}

const POLL_INTERVAL_MS = 1000;
let isTaskRunning = false;

/**
 * Keeps the app running for about 30 seconds in the background while requests are pending. Otherwise iOS
 * suspends the app within seconds, which would delay a message that was just sent.
 */
async function runBackgroundTask() {
  // The compressor module crashes apps that were built without it, such as Expo Go.
  if (isTaskRunning || !hasPendingRequests() || !TurboModuleRegistry.get('NitroModules')) return;
  isTaskRunning = true;
  try {
    const { Video } = await import('react-native-compressor');
    await Video.activateBackgroundTask();
    // Wait for two idle checks, because one request may trigger the next (a message after its photo). Stop
    // when the user returns: leaving again starts a new task.
    for (
      let idleChecks = 0;
      idleChecks < 2 && AppState.currentState !== 'active';
      idleChecks = hasPendingRequests() ? 0 : idleChecks + 1
    )
      await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL_MS));
    await Video.deactivateBackgroundTask();
  } catch {
    // iOS ended the background task after its 30 seconds.
  } finally {
    isTaskRunning = false;
  }
}
if (PLATFORM === 'ios')
  AppState.addEventListener('change', (state) => state !== 'active' && void runBackgroundTask());

/**
 * Keeps the app running for work that starts in the background. iOS wakes the app for a notification reply
 * and suspends it immediately afterwards.
 */
export function finishInBackground(work: Promise<unknown>) {
  void trackPending(work);
  if (PLATFORM === 'ios' && AppState.currentState !== 'active') void runBackgroundTask();
}
