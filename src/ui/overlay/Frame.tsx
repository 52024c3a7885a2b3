/** What a sheet is drawn in. */
export { SheetFrame as Frame } from './SheetFrame';
