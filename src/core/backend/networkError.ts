/** Message of errors without a response, or with one from a proxy instead of the backend. */
export const NETWORK_ERROR = 'The network is in trouble';
