import type * as Converter from 'mediabunny';

/** The converter, once it has been fetched. */
export const mediabunnyModule: { kit?: typeof Converter } = {};
