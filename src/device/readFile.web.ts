import type { FileData } from './readFile';

/** Reads a picked file. */
export async function readFile(uri: string): Promise<FileData> {
  const answer = await fetch(uri);
  if (!answer.ok)
    throw new Error(`Could not read file (status ${answer.status}). Try picking the image again.`);
  const body = await answer.blob();
  return { body, size: body.size, type: body.type };
}

/** Whether a file picked earlier is still there: the browser forgets it with its page. */
export const canReadFile = (uri: string): Promise<boolean> =>
  fetch(uri).then(
    ({ ok }) => ok,
    () => false,
  );
