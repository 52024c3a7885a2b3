import { awake, backAgain } from '../../core/backend/backAgain';
import { isAnswering } from '../../core/backend/backendClient';
import { createSignal } from '../../core/signal';
import { whenAwake } from '../awake';
import { watchConnection } from './networkState';

const back = createSignal();

let isConnected = true;
let lostAt = 0;
watchConnection((now) => {
  const isBack = now && !isConnected;
  if (!now && isConnected) lostAt = Date.now();
  isConnected = now;
  if (isBack) back.tell();
});
backAgain.watch(back.tell);
whenAwake(() => {
  awake.tell();
  back.tell();
});

/**
 * Whether the device says that it has no connection. An Android phone says so for minutes where a crowd slows the line, and
 * all the time behind some VPNs: what the backend has answered since counts more.
 */
export const isOffline = () => !isConnected && !isAnswering(lostAt);

/** Runs whenever the connection returns, the backend after it was away, or the app after a sleep; answers its own end. */
export const whenBack = back.watch;
