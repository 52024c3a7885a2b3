import type * as Converter from 'mediabunny';

/** The mediabunny module, set once it has loaded. */
export const mediabunnyModule: { kit?: typeof Converter } = {};
