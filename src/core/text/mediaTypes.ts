const MIME_TYPES: Record<string, string> = {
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

const ALLOWED_MIME_TYPES = new Set([...Object.values(MIME_TYPES), 'video/webm']);

export const isAllowedMimeType = (type: string) => ALLOWED_MIME_TYPES.has(type);

/** Removes the parameters of a MIME type. Returns null if it is missing or generic. */
export function normalizeMimeType(type: string | null | undefined): string | null {
  const plain = (type ?? '').split(';')[0].trim().toLowerCase();
  if (!plain || plain === 'application/octet-stream') return null;
  return plain === 'image/jpg' ? 'image/jpeg' : plain;
}

const extensionOf = (path: string) => path.split(/[?#]/)[0].split('.').pop()?.toLowerCase() ?? '';

/** Returns the MIME type for a file's extension; JPEG if it is unknown. */
export const mimeTypeOf = (path: string) => MIME_TYPES[extensionOf(path)] ?? 'image/jpeg';

/** Returns the extension for a stored file, based on its MIME type, or else on its name. */
export function storageExtension(mimeType?: string | null, name = ''): string {
  const type = normalizeMimeType(mimeType);
  const knownExtension = Object.keys(MIME_TYPES).find((extension) => MIME_TYPES[extension] === type);
  if (knownExtension) return knownExtension;
  if (type === 'video/webm') return 'webm';
  const ownExtension = name.includes('.') ? extensionOf(name) : '';
  return /^[a-z\d]{1,5}$/.test(ownExtension) ? ownExtension : 'jpg';
}
