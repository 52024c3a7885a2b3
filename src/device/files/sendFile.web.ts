/*
 * In browsers, every upload goes straight through `postFile`.
 */
import { postFile } from './postFile';

export type { UploadOptions } from './postFile';

export const sendFile = postFile;
