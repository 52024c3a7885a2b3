import { postFile } from './postFile';

export type { UploadOptions } from './postFile';

/** Posts a file to the storage. */
export const sendFile = postFile;
