import { createSignal } from '../signal';

/** Emits when the backend responds again after it was unreachable, even if the device was always online. */
export const backendReconnected = createSignal();

/**
 * Emits after a failure so short that the app didn't count as offline, so that failed reads can be repeated.
 */
export const requestsRecovered = createSignal();

/** Emits after the device may have slept. Its sockets can be dead without an error. */
export const resumed = createSignal();
