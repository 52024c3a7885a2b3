import { postFile } from './postFile';

export type { Sending } from './postFile';

/** Posts a file to the storage. */
export const sendFile = postFile;
