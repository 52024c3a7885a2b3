/**
 * Checks whether an upload's first bytes fit its declared MIME type, so that a page labelled as a
 * picture is refused. The bytes give a kind by their signature, which must equal the kind that the
 * declared type maps to. Signatures are compared as latin1 text, one character per byte, and a
 * file too short for a signature just doesn't match.
 */
const ascii = (bytes: Uint8Array, from: number, to: number) =>
  Buffer.from(bytes.subarray(from, to)).toString('latin1');

const HEIF_BRANDS = ['heic', 'heix', 'hevc', 'heim', 'heis', 'mif1', 'msf1'];

/** Detects a file's type by its first bytes; returns null for unsupported types. */
function detectFileKind(bytes: Uint8Array): 'jpeg' | 'png' | 'gif' | 'webp' | 'heif' | 'webm' | 'mp4' | null {
  if (bytes[0] === 0xff && bytes[1] === 0xd8 && bytes[2] === 0xff) return 'jpeg';
  if (ascii(bytes, 0, 8) === '\x89PNG\r\n\x1a\n') return 'png';
  if (/^GIF8[79]a/.test(ascii(bytes, 0, 6))) return 'gif';
  if (ascii(bytes, 0, 4) === 'RIFF' && ascii(bytes, 8, 12) === 'WEBP') return 'webp';
  if (ascii(bytes, 0, 4) === '\x1aE\xdf\xa3') return 'webm';
  // The first four bytes hold the box size, so the marker starts at byte 4.
  if (ascii(bytes, 4, 8) === 'ftyp') return HEIF_BRANDS.includes(ascii(bytes, 8, 12)) ? 'heif' : 'mp4';
  return null;
}

const KIND_BY_MIME_TYPE: Record<string, ReturnType<typeof detectFileKind>> = {
  'image/jpeg': 'jpeg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/heic': 'heif',
  'image/heif': 'heif',
  'video/webm': 'webm',
  'video/mp4': 'mp4',
  'video/quicktime': 'mp4',
  'video/x-m4v': 'mp4',
};

/** Returns whether the content matches the declared type. QuickTime files may start with various boxes. */
export function matchesType(bytes: Uint8Array, type: string) {
  const kind = detectFileKind(bytes);
  if (type === 'video/quicktime' && kind === null)
    return /^(moov|mdat|free|wide|skip|pnot)$/.test(ascii(bytes, 4, 8));
  // A declared type missing from the table gives undefined, which equals no kind.
  return kind !== null && KIND_BY_MIME_TYPE[type] === kind;
}
