const TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
  heic: 'image/heic',
  heif: 'image/heif',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  m4v: 'video/x-m4v',
};

const ALLOWED = new Set([...Object.values(TYPES), 'video/webm']);

export const isAllowedType = (type: string) => ALLOWED.has(type);

/** The plain type out of what a picker or browser says; null when it says nothing useful. */
export function namedType(type: string | null | undefined): string | null {
  const plain = (type ?? '').split(';')[0].trim().toLowerCase();
  if (!plain || plain === 'application/octet-stream') return null;
  return plain === 'image/jpg' ? 'image/jpeg' : plain;
}

const extensionIn = (path: string) => path.split(/[?#]/)[0].split('.').pop()?.toLowerCase() ?? '';

/** The type that a file's name stands for; a name that says nothing counts as a JPG. */
export const typeOfPath = (path: string) => TYPES[extensionIn(path)] ?? 'image/jpeg';

/** The ending of a stored file: out of its type, else out of its name. */
export function storageExtension(mimeType?: string | null, name = ''): string {
  const type = namedType(mimeType);
  const known = Object.keys(TYPES).find((extension) => TYPES[extension] === type);
  if (known) return known;
  if (type === 'video/webm') return 'webm';
  const own = name.includes('.') ? extensionIn(name) : '';
  return /^[a-z\d]{1,5}$/.test(own) ? own : 'jpg';
}
