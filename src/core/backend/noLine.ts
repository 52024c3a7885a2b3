/** What a request says that got no answer, or one from somebody on the way. */
export const NO_LINE = 'The network is in trouble';
