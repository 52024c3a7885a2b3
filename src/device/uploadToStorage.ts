/*
 * Checks a picked file, reads it and puts it in a storage bucket. The type is checked twice: as
 * announced by the picker or the path before reading, and as the content states it afterwards. The
 * backend is only reached once type and size have passed. Failures on the way become messages that
 * the user can read.
 */
import { backendServices } from '../core/backend/backendClient';
import { isAllowedType, namedType, typeOfPath } from '../core/text/mediaTypes';
import { readFile } from './readFile';

const MEGABYTE = 1_048_576;
const MAX_UPLOAD_BYTES = 150 * MEGABYTE;

function decodeDataUri(uri: string) {
  // 'data:image/png;base64,AAAA' splits at the comma; the head without 'data:' and up to the
  // semicolon gives 'image/png'. Without a comma the data is empty, and the size check refuses it
  // later.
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
    // The `await` keeps a failed read inside this `try`.
    return uri.startsWith('data:') ? decodeDataUri(uri) : await readFile(uri);
  } catch (error) {
    const { message } = error as Error;
    // Messages from `decodeDataUri` and `readFile` begin this way and are kept; others, such as a
    // failed `fetch`, get the general hint. Rewording those messages would break this test.
    const isOurs = message.startsWith('Could not ');
    throw new Error(
      `Could not read the file: ${isOurs ? message : 'Network error reading file. Make sure you have camera/media permissions.'}`,
    );
  }
}

/** What a picker says of the file, else what its name stands for. */
const resolveMime = (mimeType: string | null | undefined, path: string) =>
  namedType(mimeType) ?? typeOfPath(path);

function checkType(type: string) {
  if (isAllowedType(type)) return;
  throw new Error(`File type "${type}" is not supported. Please use a JPG, PNG, WEBP, GIF or MP4.`);
}

/** What the user is told about the backend's no. */
const KEPT_SECONDS = String(365 * 86_400);

function uploadFailure(message: string, bucket: string) {
  // Case matters, and the first group that matches decides: a message with both 'bucket' and
  // 'policy' is told as a missing bucket.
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

/**
 * Stores a picked photo or video and answers its public address. Raises with a message for the user.
 * The path begins with the user's id; its ending comes from `storageExtension`. Phones keep the file for a year,
 * so another picture takes another path.
 */
export async function uploadToStorage(
  fileUri: string,
  bucket: string,
  path: string,
  { mimeType }: { mimeType?: string | null } = {},
): Promise<string> {
  if (!fileUri) throw new Error('No file selected. Please pick an image first.');
  const expected = resolveMime(mimeType, path);
  // Refuses a wrong type before a large file is read.
  checkType(expected);
  const { body, size, type } = await uriToBlob(fileUri);
  if (!size)
    throw new Error('The selected file is empty or could not be read. Please try a different photo.');
  if (size > MAX_UPLOAD_BYTES) {
    // Exactly 157,286,400 bytes still pass; 160,000,000 are shown as 152.6 MB.
    throw new Error(`File is ${(size / MEGABYTE).toFixed(1)} MB — maximum size is 150 MB.`);
  }
  // What the content says wins; the announced type stands in when it names none.
  const contentType = namedType(type) ?? expected;
  checkType(contentType);

  const { storage } = await backendServices();
  const stored = storage.from(bucket);
  // A slice over the whole length holds the same bytes but carries the checked type.
  const content = body instanceof ArrayBuffer ? body : (body as Blob).slice(0, size, contentType);
  // `upsert` lets a second upload to the same path replace the first instead of failing.
  const { error } = await stored.upload(path, content, {
    contentType,
    upsert: true,
    cacheControl: KEPT_SECONDS,
  });
  if (error) throw new Error(uploadFailure(error.message ?? '', bucket));
  const { publicUrl } = stored.getPublicUrl(path).data;
  if (!publicUrl) throw new Error('Upload succeeded but public URL could not be retrieved.');
  return publicUrl;
}
