export interface FileData {
  /** Files of the device stay out of memory. */
  body: ArrayBuffer | Blob;
  size: number;
  /** As the file itself says; empty when it does not. */
  type: string;
}

/** Reads a picked file; fetch alone cannot open every address that a picker gives. */
export async function readFile(uri: string): Promise<FileData> {
  if (/^https?:/i.test(uri)) return readResponse(await fetch(uri));
  const { File } = await import('expo-file-system');
  const file = new File(uri);
  if (!file.exists) throw new Error('Could not find the file. Try picking it again.');
  return { body: file, size: file.size, type: file.type };
}

/** Where a file picked earlier is now; null when it is gone. On an iPhone, each update of the app moves what it keeps. */
export async function findMovedFile(uri: string): Promise<string | null> {
  const { File, Paths } = await import('expo-file-system');
  if (new File(uri).exists) return uri;
  const [, relativePath] = /\/Library\/Caches\/(.+)/.exec(uri) ?? [];
  const movedFile = relativePath ? new File(Paths.cache, relativePath) : null;
  return movedFile?.exists ? movedFile.uri : null;
}

/** A phone copies whatever is picked for the app. The copy goes; what the person has stays. */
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
