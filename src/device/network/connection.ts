import { isResponding } from '../../core/backend/backendClient';
import { backendReconnected, resumed } from '../../core/backend/connectionSignals';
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
  resumed.emit();
  reconnected.emit();
});

/**
 * Whether the device says that it has no connection. An Android phone says so for minutes where a crowd slows the line, and
 * all the time behind some VPNs: what the backend has answered since counts more.
 */
export const isOffline = () => !isConnected && !isResponding(disconnectedAt);

/** Runs whenever the connection returns, the backend after it was away, or the app after a sleep; answers its own end. */
export const onReconnect = reconnected.watch;
