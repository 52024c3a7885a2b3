import { createSignal } from '../signal';

/** The backend answers after it did not, though the device may have been connected all along. */
export const backendReconnected = createSignal();

/** The same after a break so short that requests alone noticed it: what could not be read is read now. */
export const requestsRecovered = createSignal();

/** The device may have slept, and its lines died without a word. */
export const resumed = createSignal();
