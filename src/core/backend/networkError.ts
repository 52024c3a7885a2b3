/** Message of requests that got no response, or one from a proxy instead of the backend. */
export const NETWORK_ERROR = 'The network is in trouble';
