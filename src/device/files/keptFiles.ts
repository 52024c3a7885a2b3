import { dropPicked, findFile } from './readFile';

/** Keeps a picked file under a name until it can be sent: on a phone it stays where the picker has put it. */
export const keepFile = async (_name: string, _uri: string): Promise<void> => {};

/** The file's address after another start of the app; null when it is gone. */
export const keptFile = (_name: string, uri: string): Promise<string | null> => findFile(uri);

/** `stored`: the file itself, when it has arrived and nobody needs it here. */
export const forgetFile = async (_name: string, stored?: string): Promise<void> =>
  stored === undefined ? undefined : dropPicked(stored);

/** All that is kept for a person: their id begins its name. */
export const forgetFilesOf = async (_userId: string): Promise<void> => {};
