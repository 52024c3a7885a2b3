import { createSignal } from '../signal';

/** Emits when the backend responds again after it was unreachable, even if the device was always online. */
export const backendReconnected = createSignal();

/**
 * Emits when requests succeed again after a failure that was too short to count as offline. Failed reads can
 * then be repeated.
 */
export const requestsRecovered = createSignal();

/** Emits after the device may have slept. Its sockets can be dead without an error. */
export const deviceResumed = createSignal();
