import { awake, backAgain } from '../core/backend/backAgain';
import { whenAwake } from './awake';
import { watchConnection } from './networkState';

const listeners = new Set<() => void>();
const tell = () => {
  for (const listener of [...listeners]) listener();
};

let isConnected = true;
watchConnection((now) => {
  const isBack = now && !isConnected;
  isConnected = now;
  if (isBack) tell();
});
backAgain.watch(tell);
whenAwake(() => {
  awake.tell();
  tell();
});

/** Whether the device says that it has no connection. */
export const isOffline = () => !isConnected;

/** Runs whenever the connection returns, the backend after it was away, or the app after a sleep; answers its own end. */
export const whenBack = (run: () => void) => {
  listeners.add(run);
  return () => void listeners.delete(run);
};
