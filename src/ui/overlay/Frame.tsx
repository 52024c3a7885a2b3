/** What a sheet is drawn in. */
export { SheetFrame as Frame } from './SheetFrame';

/** Phones have its code from the start. */
export const prepareFrame = () => {};
