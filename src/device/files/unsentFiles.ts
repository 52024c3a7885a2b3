import { deletePickedCopy, findMovedFile } from './readFile';

/** Keeps a picked file under a name until it can be sent: on a phone it stays where the picker has put it. */
export const saveUnsentFile = async (_name: string, _uri: string): Promise<void> => {};

/** The file's address after another start of the app; null when it is gone. */
export const findUnsentFile = (_name: string, uri: string): Promise<string | null> => findMovedFile(uri);

/** `stored`: the file itself, when it has arrived and nobody needs it here. */
export const removeUnsentFile = async (_name: string, uploadedUri?: string): Promise<void> =>
  uploadedUri === undefined ? undefined : deletePickedCopy(uploadedUri);

/** All that is kept for a person: their id begins its name. */
export const clearUnsentFiles = async (_userId: string): Promise<void> => {};
