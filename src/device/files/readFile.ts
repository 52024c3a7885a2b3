export interface FileData {
  /** Local files are a `Blob` that reads from disk, so that they don't fill memory. */
  body: ArrayBuffer | Blob;
  size: number;
  /** MIME type reported by the file; empty if unknown. */
  type: string;
}

/** Reads a picked file. `fetch` can't open every URI that a picker returns. */
export async function readFile(uri: string): Promise<FileData> {
  if (/^https?:/i.test(uri)) return readResponse(await fetch(uri));
  const { File } = await import('expo-file-system');
  const file = new File(uri);
  if (!file.exists) throw new Error('Could not find the file. Try picking it again.');
  return { body: file, size: file.size, type: file.type };
}

/**
 * Returns the current URI of a file picked earlier, or null if it is gone. iOS: every app update moves the
 * cache folder.
 */
export async function findMovedFile(uri: string): Promise<string | null> {
  const { File, Paths } = await import('expo-file-system');
  if (new File(uri).exists) return uri;
  const [, relativePath] = /\/Library\/Caches\/(.+)/.exec(uri) ?? [];
  const movedFile = relativePath ? new File(Paths.cache, relativePath) : null;
  return movedFile?.exists ? movedFile.uri : null;
}

/** Deletes the copy that the system's picker made for the app. The original file stays. */
export async function deletePickedCopy(uri: string) {
  if (!uri.includes('/ImagePicker/')) return;
  try {
    const { File } = await import('expo-file-system');
    const copy = new File(uri);
    if (copy.exists) copy.delete();
  } catch {}
}

async function readResponse(response: Response): Promise<FileData> {
  if (!response.ok)
    throw new Error(`Could not read file (status ${response.status}). Try picking the image again.`);
  const body = await response.arrayBuffer();
  return { body, size: body.byteLength, type: response.headers.get('content-type') ?? '' };
}
