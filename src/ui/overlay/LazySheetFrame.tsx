/** What a sheet is drawn in. */
export { SheetFrame as LazySheetFrame } from './SheetFrame';

/** Phones have its code from the start. */
export const preloadSheetFrame = () => {};
