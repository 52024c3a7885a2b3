import type { FileData } from './readFile';

/** Reads a picked file. */
export async function readFile(uri: string): Promise<FileData> {
  const answer = await fetch(uri);
  if (!answer.ok)
    throw new Error(`Could not read file (status ${answer.status}). Try picking the image again.`);
  const body = await answer.blob();
  return { body, size: body.size, type: body.type };
}

/** Where a file picked earlier is now; null when it is gone: the browser forgets it with its page. */
export const findFile = (uri: string): Promise<string | null> =>
  fetch(uri).then(
    ({ ok }) => (ok ? uri : null),
    () => null,
  );

/** The browser copies nothing. */
export const dropPicked = async (_uri: string): Promise<void> => {};
