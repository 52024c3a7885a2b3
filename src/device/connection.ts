import { awake, backAgain } from '../core/backend/backAgain';
import { isAnswering } from '../core/backend/backendClient';
import { whenAwake } from './awake';
import { watchConnection } from './networkState';

const listeners = new Set<() => void>();
const tell = () => {
  for (const listener of [...listeners]) listener();
};

let isConnected = true;
let lostAt = 0;
watchConnection((now) => {
  const isBack = now && !isConnected;
  if (!now && isConnected) lostAt = Date.now();
  isConnected = now;
  if (isBack) tell();
});
backAgain.watch(tell);
whenAwake(() => {
  awake.tell();
  tell();
});

/**
 * Whether the device says that it has no connection. An Android phone says so for minutes where a crowd slows the line, and
 * all the time behind some VPNs: what the backend has answered since counts more.
 */
export const isOffline = () => !isConnected && !isAnswering(lostAt);

/** Runs whenever the connection returns, the backend after it was away, or the app after a sleep; answers its own end. */
export const whenBack = (run: () => void) => {
  listeners.add(run);
  return () => void listeners.delete(run);
};
