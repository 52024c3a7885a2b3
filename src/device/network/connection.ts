import { isResponding } from '../../core/backend/backendClient';
import { backendReconnected, deviceResumed } from '../../core/backend/connectionSignals';
import { createSignal } from '../../core/signal';
import { onResume } from '../onResume';
import { watchConnection } from './networkState';

const reconnected = createSignal();

let isConnected = true;
let disconnectedAt = 0;
watchConnection((now) => {
  const hasReconnected = now && !isConnected;
  if (!now && isConnected) disconnectedAt = Date.now();
  isConnected = now;
  if (hasReconnected) reconnected.emit();
});
backendReconnected.watch(reconnected.emit);
onResume(() => {
  deviceResumed.emit();
  reconnected.emit();
});

/**
 * Returns whether the device has no connection. Android may wrongly report this for minutes in a crowded
 * network, or permanently behind some VPNs, so a later response from the backend overrules it.
 */
export const isOffline = () => !isConnected && !isResponding(disconnectedAt);

/**
 * Runs the listener when the connection or the backend is available again, or the app resumes after a long
 * break. Returns an unsubscribe function.
 */
export const onReconnect = reconnected.watch;
