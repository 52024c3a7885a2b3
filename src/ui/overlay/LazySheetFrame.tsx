/** Renders the content and controls of a sheet. */
export { SheetFrame as LazySheetFrame } from './SheetFrame';

/** Does nothing: on phones the code is part of the app. */
export const preloadSheetFrame = () => {};
