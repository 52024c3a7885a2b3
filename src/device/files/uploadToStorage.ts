import { callerToken } from '../../core/backend/backendClient';
import { NO_LINE } from '../../core/backend/noLine';
import { BACKEND } from '../../core/backend/ownSession';
import { BACKEND_KEY } from '../../core/settings/settings';
import { isAllowedType, namedType, storageExtension, typeOfPath } from '../../core/text/mediaTypes';
import { COPIES, type DrawnPhoto } from '../photo/photoSize';
import { redrawPhoto } from '../photo/redrawPhoto';
import { STOPPED } from './postFile';
import { type FileData, readFile } from './readFile';
import { type Sending, sendFile } from './sendFile';

const MEGABYTE = 1_048_576;
const MAX_UPLOAD_BYTES = 150 * MEGABYTE;

function decodeDataUri(uri: string) {
  const [head, data = ''] = uri.split(',', 2);
  try {
    const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0));
    return { body: bytes.buffer, size: bytes.byteLength, type: head.slice(5).split(';')[0] };
  } catch {
    throw new Error('Could not decode base64 image.');
  }
}

async function uriToBlob(uri: string) {
  try {
    return uri.startsWith('data:') ? decodeDataUri(uri) : await readFile(uri);
  } catch (error) {
    const { message } = error as Error;
    const isOurs = message.startsWith('Could not ');
    throw new Error(
      `Could not read the file: ${isOurs ? message : 'Network error reading file. Make sure you have camera/media permissions.'}`,
    );
  }
}

/** What a picker says of the file, else what its name stands for. */
const resolveMime = (mimeType: string | null | undefined, path: string) =>
  namedType(mimeType) ?? typeOfPath(path);

const isVideo = (type: string) => type.startsWith('video/');

/** Videos of other kinds become one that everybody can play. */
function checkType(type: string) {
  if (isAllowedType(type) || isVideo(type)) return;
  throw new Error(`File type "${type}" is not supported. Please use a JPG, PNG, WEBP, GIF or MP4.`);
}

const preparing = () => import('../video/prepareVideo');
/** Making a video smaller is this part of the way. */
const PREPARING = 0.3;

/** Photos are redrawn and videos made smaller; pictures that move go as they are. */
async function prepare(uri: string, file: FileData, sending: Sending): Promise<DrawnPhoto> {
  const { type } = file;
  if (isVideo(type)) return (await preparing()).preparedVideo(uri, file, sending);
  if (type === 'image/gif') return file;
  return redrawPhoto(uri, type).catch(() => {
    throw new Error('This photo could not be opened here. Please use a JPG or PNG.');
  });
}

/** What the user is told about the backend's no. */
function uploadFailure(message: string, bucket: string) {
  const says = (...parts: string[]) => parts.some((part) => message.includes(part));
  if (says('Bucket not found', 'bucket')) {
    return `Storage bucket "${bucket}" does not exist. Run the backend's storage set-up script in its SQL console to create it.`;
  }
  if (says('not authorized', 'policy', 'violates')) {
    return 'Upload was blocked by storage policy. Make sure you are signed in and that the storage set-up script has been run on the backend.';
  }
  if (says('exceeded', 'too large')) return 'File exceeds the bucket size limit. Try a smaller image.';
  return `Upload failed: ${message}`;
}

const messageIn = (answer: string) => {
  try {
    return String(JSON.parse(answer).message);
  } catch {
    // Somebody on the way answered in the storage's place.
    return NO_LINE;
  }
};

const OBJECTS = `${BACKEND}/storage/v1/object/`;

const access = async (): Promise<Record<string, string>> => ({
  apikey: BACKEND_KEY,
  authorization: `Bearer ${await callerToken()}`,
});

async function store(bucket: string, path: string, file: FileData, sending: Sending) {
  const address = (kind: string) => `${OBJECTS}${kind}${bucket}/${encodeURI(path)}`;
  const headers = { ...(await access()), 'x-upsert': 'true' };
  const { ok, text } = await sendFile(address(''), file, headers, sending);
  if (!ok) throw new Error(messageIn(text));
  return address('public/');
}

/** The name of one size of a photo: "event.card.jpg". A photo without copies, and a video, is simply "event.jpg". */
const sizeName = (path: string, size: string) => path.replace(/(\.full)?(\.[^./]+)$/, `.${size}$2`);

/** Stores a photo with its smaller copies; returns the address of the full one. */
async function storeSizes(bucket: string, path: string, { copies, ...file }: DrawnPhoto, sending: Sending) {
  if (!copies) return store(bucket, path, file, sending);
  const [url] = await Promise.all([
    store(bucket, sizeName(path, 'full'), file, sending),
    ...COPIES.map((size) => store(bucket, sizeName(path, size), copies[size], { signal: sending.signal })),
  ]);
  return url;
}

export interface Leaving extends Sending {
  /** Told when it leaves: how large the file is by then. */
  onSize?: (bytes: number) => void;
  /** A video of at most a minute: only its size as it leaves counts. Some phones film 400 MB in it. */
  isShort?: boolean;
}

function checkSize(size: number) {
  if (size > MAX_UPLOAD_BYTES) {
    throw new Error(`File is ${(size / MEGABYTE).toFixed(1)} MB — maximum size is 150 MB.`);
  }
}

/** The picked file, checked before anything of it leaves. */
async function readPicked(uri: string, expected: string, isShort?: boolean): Promise<FileData> {
  if (!uri) throw new Error('No file selected. Please pick an image first.');
  checkType(expected);
  const picked = await uriToBlob(uri);
  if (!picked.size)
    throw new Error('The selected file is empty or could not be read. Please try a different photo.');
  const type = namedType(picked.type) ?? expected;
  if (!isShort || !isVideo(type)) checkSize(picked.size);
  checkType(type);
  return { ...picked, type };
}

/**
 * Stores a photo or video and answers its public address; raises with a message for the user. `storeMedia` finds the
 * bucket and path: the path begins with a folder that the backend gave to the user. Phones keep the file for a year, so
 * another picture takes another path.
 */
export async function uploadToStorage(
  fileUri: string,
  bucket: string,
  path: string,
  { mimeType, onSize, onProgress, signal, isShort }: Leaving & { mimeType?: string | null } = {},
): Promise<string> {
  const picked = await readPicked(fileUri, resolveMime(mimeType, path), isShort);
  let begun = 0;
  const onPrepared = (part: number) => {
    begun = PREPARING;
    onProgress?.(part * PREPARING);
  };
  const file = await prepare(fileUri, picked, { onProgress: onPrepared, signal });
  if (signal?.aborted) throw new Error(STOPPED);
  // It could not be made smaller this time.
  if (isVideo(file.type) && file.size > MAX_UPLOAD_BYTES) (await preparing()).dropPrepared(fileUri);
  checkSize(file.size);
  onSize?.(file.size);
  const ending = file.type === picked.type ? null : storageExtension(file.type);
  const place = ending ? path.replace(/\.[^./]+$/, `.${ending}`) : path;
  const onSent = (part: number) => onProgress?.(begun + part * (1 - begun));
  try {
    const url = await storeSizes(bucket, place, file, { onProgress: onSent, signal });
    if (isVideo(file.type)) (await preparing()).dropPrepared(fileUri);
    return url;
  } catch (error) {
    throw new Error(signal?.aborted ? STOPPED : uploadFailure((error as Error).message, bucket));
  }
}

/** Removes one of the user's own files by its public address; false when it is still there. */
export async function removeFromStorage(url: string): Promise<boolean> {
  const [, bucket, path] = url.split('?')[0].match(/\/object\/public\/([^/]+)\/(.+)$/) ?? [];
  if (!bucket || !url.startsWith(OBJECTS)) return false;
  const name = decodeURI(path);
  const copies = name.includes('.full.') ? COPIES.map((size) => sizeName(name, size)) : [];
  try {
    const answer = await fetch(`${OBJECTS}${bucket}`, {
      method: 'DELETE',
      headers: { ...(await access()), 'content-type': 'application/json' },
      body: JSON.stringify({ prefixes: [name, ...copies] }),
    });
    return answer.ok && (await answer.json()).length > 0;
  } catch {
    return false;
  }
}
