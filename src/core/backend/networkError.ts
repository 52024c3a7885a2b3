/** What a request says that got no answer, or one from somebody on the way. */
export const NETWORK_ERROR = 'The network is in trouble';
