import type { FileData } from './readFile';

export async function readFile(uri: string): Promise<FileData> {
  const response = await fetch(uri);
  if (!response.ok)
    throw new Error(`Could not read file (status ${response.status}). Try picking the image again.`);
  const body = await response.blob();
  return { body, size: body.size, type: body.type };
}

/** Returns the URI if the file still exists, or null. Blob URLs become invalid with their page. */
export const findMovedFile = (uri: string): Promise<string | null> =>
  fetch(uri).then(
    ({ ok }) => (ok ? uri : null),
    () => null,
  );

/** Does nothing: browsers make no copy of a picked file. */
export const deletePickedCopy = async (_uri: string): Promise<void> => {};
