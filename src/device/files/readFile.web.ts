import type { FileData } from './readFile';

/** Reads a picked file. */
export async function readFile(uri: string): Promise<FileData> {
  const response = await fetch(uri);
  if (!response.ok)
    throw new Error(`Could not read file (status ${response.status}). Try picking the image again.`);
  const body = await response.blob();
  return { body, size: body.size, type: body.type };
}

/** Where a file picked earlier is now; null when it is gone: the browser forgets it with its page. */
export const findMovedFile = (uri: string): Promise<string | null> =>
  fetch(uri).then(
    ({ ok }) => (ok ? uri : null),
    () => null,
  );

/** The browser copies nothing. */
export const deletePickedCopy = async (_uri: string): Promise<void> => {};
