import { deletePickedCopy, findMovedFile } from './readFile';

/** Does nothing: on phones a picked file stays where the picker stored it, so it survives a restart. */
export const saveUnsentFile = async (_name: string, _uri: string): Promise<void> => {};

/** Returns the file's current URI after a restart of the app, or null if the file is gone. */
export const findUnsentFile = (_name: string, uri: string): Promise<string | null> => findMovedFile(uri);

/** Deletes the picker's copy if `uploadedUri` is given, which means that the file has been uploaded. */
export const removeUnsentFile = async (_name: string, uploadedUri?: string): Promise<void> =>
  uploadedUri === undefined ? undefined : deletePickedCopy(uploadedUri);

/** Does nothing: on phones, `saveUnsentFile` stores no copies. */
export const clearUnsentFiles = async (_userId: string): Promise<void> => {};
