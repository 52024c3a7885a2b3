import { getAccessToken } from '../../core/backend/backendClient';
import { NETWORK_ERROR } from '../../core/backend/networkError';
import { BACKEND_BASE_URL } from '../../core/backend/ownSession';
import { BACKEND_KEY } from '../../core/settings/settings';
import {
  isAllowedMimeType,
  mimeTypeOf,
  normalizeMimeType,
  storageExtension,
} from '../../core/text/mediaTypes';
import { PHOTO_COPIES, type ProcessedPhoto } from '../photo/photoSize';
import { resizePhoto } from '../photo/resizePhoto';
import { UPLOAD_STOPPED } from './postFile';
import { type FileData, readFile } from './readFile';
import { sendFile, type UploadOptions } from './sendFile';

const BYTES_PER_MB = 1_048_576;
/** Upload limit for all files. `MEDIA_RULES` sets lower limits for some uses. */
const MAX_UPLOAD_BYTES = 150 * BYTES_PER_MB;

function decodeDataUri(uri: string) {
  const [head, data = ''] = uri.split(',', 2);
  try {
    const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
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
    const isAppMessage = message.startsWith('Could not ');
    throw new Error(
      `Could not read the file: ${isAppMessage ? message : 'Network error reading file. Make sure you have camera/media permissions.'}`,
    );
  }
}

/** Returns the MIME type reported by the picker, or else derives it from the file name. */
const resolveMime = (mimeType: string | null | undefined, path: string) =>
  normalizeMimeType(mimeType) ?? mimeTypeOf(path);

const isVideo = (type: string) => type.startsWith('video/');

/**
 * Throws an error if the file type isn't supported. All video formats are accepted, since videos are
 * converted before the upload.
 */
function assertSupportedType(type: string) {
  if (isAllowedMimeType(type) || isVideo(type)) return;
  throw new Error(`File type "${type}" is not supported. Please use a JPG, PNG, WEBP, GIF or MP4.`);
}

const loadVideoPreparation = () => import('../video/prepareVideo');
/** Share of the progress bar for compressing a video. The upload takes the rest. */
const PREPARATION_SHARE = 0.3;

/** Resizes photos and compresses videos. GIFs are uploaded unchanged to keep their animation. */
async function prepareForUpload(
  uri: string,
  file: FileData,
  uploadOptions: UploadOptions,
): Promise<ProcessedPhoto> {
  const { type } = file;
  if (isVideo(type)) return (await loadVideoPreparation()).getPreparedVideo(uri, file, uploadOptions);
  if (type === 'image/gif') return file;
  return resizePhoto(uri, type).catch(() => {
    throw new Error('This photo could not be opened here. Please use a JPG or PNG.');
  });
}

/** Returns the error message to show for a rejected upload. */
function uploadErrorMessage(message: string, bucket: string) {
  const includesAny = (...parts: string[]) => parts.some((part) => message.includes(part));
  if (includesAny('Bucket not found', 'bucket')) {
    return `Storage bucket "${bucket}" does not exist. Run the backend's storage set-up script in its SQL console to create it.`;
  }
  if (includesAny('not authorized', 'policy', 'violates')) {
    return 'Upload was blocked by storage policy. Make sure you are signed in and that the storage set-up script has been run on the backend.';
  }
  if (includesAny('exceeded', 'too large')) return 'File exceeds the bucket size limit. Try a smaller image.';
  return `Upload failed: ${message}`;
}

const serverMessageOf = (responseText: string) => {
  try {
    return String(JSON.parse(responseText).message);
  } catch {
    // The response isn't JSON, so it comes from a proxy or captive portal instead of the storage service.
    return NETWORK_ERROR;
  }
};

const STORAGE_OBJECTS_URL = `${BACKEND_BASE_URL}/storage/v1/object/`;

const authHeaders = async (): Promise<Record<string, string>> => ({
  apikey: BACKEND_KEY,
  authorization: `Bearer ${await getAccessToken()}`,
});

async function store(bucket: string, path: string, file: FileData, uploadOptions: UploadOptions) {
  const urlOf = (kind: string) => `${STORAGE_OBJECTS_URL}${kind}${bucket}/${encodeURI(path)}`;
  const headers = { ...(await authHeaders()), 'x-upsert': 'true' };
  const { ok, text } = await sendFile(urlOf(''), file, headers, uploadOptions);
  if (!ok) throw new Error(serverMessageOf(text));
  return urlOf('public/');
}

/**
 * Returns the path for one size of a photo: "event.card.jpg". Videos and photos without copies keep
 * "event.jpg".
 */
const pathOfSize = (path: string, size: string) => path.replace(/(\.full)?(\.[^./]+)$/, `.${size}$2`);

/** Uploads a photo and its smaller copies. Returns the URL of the full size. */
async function storeAllSizes(
  bucket: string,
  path: string,
  { copies, ...file }: ProcessedPhoto,
  uploadOptions: UploadOptions,
) {
  if (!copies) return store(bucket, path, file, uploadOptions);
  const [url] = await Promise.all([
    store(bucket, pathOfSize(path, 'full'), file, uploadOptions),
    ...PHOTO_COPIES.map((size) =>
      store(bucket, pathOfSize(path, size), copies[size], { signal: uploadOptions.signal }),
    ),
  ]);
  return url;
}

export interface StorageUploadOptions extends UploadOptions {
  /** Called with the final file size when the upload starts. */
  onSize?: (bytes: number) => void;
  /**
   * A video of up to one minute. Only its compressed size is limited, since some phones record 400 MB in that
   * time.
   */
  isShort?: boolean;
}

function assertUploadSize(size: number) {
  if (size > MAX_UPLOAD_BYTES) {
    throw new Error(`File is ${(size / BYTES_PER_MB).toFixed(1)} MB — maximum size is 150 MB.`);
  }
}

/** Reads the picked file and validates it before the upload. */
async function readPickedFile(uri: string, expected: string, isShort?: boolean): Promise<FileData> {
  if (!uri) throw new Error('No file selected. Please pick an image first.');
  assertSupportedType(expected);
  const pickedFile = await uriToBlob(uri);
  if (!pickedFile.size)
    throw new Error('The selected file is empty or could not be read. Please try a different photo.');
  const type = normalizeMimeType(pickedFile.type) ?? expected;
  if (!isShort || !isVideo(type)) assertUploadSize(pickedFile.size);
  assertSupportedType(type);
  return { ...pickedFile, type };
}

/**
 * Uploads a photo or video and returns its public URL. Throws an error with a message for the user.
 *
 * `storeMedia` chooses the bucket and the path, which starts with a folder that belongs to the user. Clients
 * cache files for a year, so a changed picture needs a new path.
 */
export async function uploadToStorage(
  fileUri: string,
  bucket: string,
  path: string,
  { mimeType, onSize, onProgress, signal, isShort }: StorageUploadOptions & { mimeType?: string | null } = {},
): Promise<string> {
  const pickedFile = await readPickedFile(fileUri, resolveMime(mimeType, path), isShort);
  let preparedShare = 0;
  const onPrepared = (progress: number) => {
    preparedShare = PREPARATION_SHARE;
    onProgress?.(progress * PREPARATION_SHARE);
  };
  const file = await prepareForUpload(fileUri, pickedFile, { onProgress: onPrepared, signal });
  if (signal?.aborted) throw new Error(UPLOAD_STOPPED);
  // Delete the result of a failed compression, so that the next attempt compresses the video again.
  if (isVideo(file.type) && file.size > MAX_UPLOAD_BYTES)
    (await loadVideoPreparation()).deletePreparedVideo(fileUri);
  assertUploadSize(file.size);
  onSize?.(file.size);
  const extension = file.type === pickedFile.type ? null : storageExtension(file.type);
  const storedPath = extension ? path.replace(/\.[^./]+$/, `.${extension}`) : path;
  const onSent = (progress: number) => onProgress?.(preparedShare + progress * (1 - preparedShare));
  try {
    const url = await storeAllSizes(bucket, storedPath, file, { onProgress: onSent, signal });
    if (isVideo(file.type)) (await loadVideoPreparation()).deletePreparedVideo(fileUri);
    return url;
  } catch (error) {
    throw new Error(signal?.aborted ? UPLOAD_STOPPED : uploadErrorMessage((error as Error).message, bucket));
  }
}

/** Deletes one of the user's files by its public URL. Returns whether a file was deleted. */
export async function removeFromStorage(url: string): Promise<boolean> {
  const [, bucket, path] = url.split('?')[0].match(/\/object\/public\/([^/]+)\/(.+)$/) ?? [];
  if (!bucket || !url.startsWith(STORAGE_OBJECTS_URL)) return false;
  const name = decodeURI(path);
  const copies = name.includes('.full.') ? PHOTO_COPIES.map((size) => pathOfSize(name, size)) : [];
  try {
    const response = await fetch(`${STORAGE_OBJECTS_URL}${bucket}`, {
      method: 'DELETE',
      headers: { ...(await authHeaders()), 'content-type': 'application/json' },
      body: JSON.stringify({ prefixes: [name, ...copies] }),
    });
    return response.ok && (await response.json()).length > 0;
  } catch {
    return false;
  }
}
