import { onSignOut } from '../../core/store/userSession';
import { UPLOAD_STOPPED, type UploadOptions } from '../files/postFile';
import type { FileData } from '../files/readFile';
import { compressVideo } from './compressVideo';
import { deleteVideo, readVideoInfo, stripPrivateData } from './videoFile';
import { isWithinVideoLimits } from './videoLimits';

const UNSUPPORTED_MESSAGE =
  'Not every phone can play this video, and this device can’t convert it. Save it as MP4 (H.264) and try again.';
const DISK_FULL_MESSAGE =
  'There is too little room left on this device to get the video ready. Free some and try again.';

/** Prepares a video for sharing: small, playable on every phone, and without private metadata. */
async function createPreparedVideo(sourceFile: FileData, uploadOptions: UploadOptions): Promise<FileData> {
  const info = await readVideoInfo(sourceFile);
  const isReady = info?.playsEverywhere && !info.isMov && isWithinVideoLimits(info, sourceFile.size);
  const compressed = isReady ? null : await compressVideo(sourceFile, info, uploadOptions);
  // The user cancelled. Don't cache the original, or the next attempt would upload it uncompressed.
  if (!compressed && !isReady && uploadOptions.signal?.aborted) throw new Error(UPLOAD_STOPPED);
  const source = compressed ?? sourceFile;
  const sourceInfo = compressed ? await readVideoInfo(compressed) : info;
  if (!sourceInfo?.playsEverywhere) throw new Error(UNSUPPORTED_MESSAGE);
  const stripped = await stripPrivateData(source, sourceInfo.privateRanges).catch(() => {
    throw new Error(DISK_FULL_MESSAGE);
  });
  if (compressed) deleteVideo(compressed);
  return stripped;
}

/**
 * Prepared videos that haven't been uploaded yet, by source URI. A retry after a failed upload skips the
 * compression.
 */
const ready = new Map<string, FileData>();
onSignOut(() => {
  for (const uri of ready.keys()) deletePreparedVideo(uri);
});

export async function getPreparedVideo(
  uri: string,
  sourceFile: FileData,
  uploadOptions: UploadOptions,
): Promise<FileData> {
  const cached = ready.get(uri);
  if (cached) return cached;
  const video = await createPreparedVideo(sourceFile, uploadOptions);
  ready.set(uri, video);
  return video;
}

export function deletePreparedVideo(uri: string) {
  const video = ready.get(uri);
  ready.delete(uri);
  if (video) deleteVideo(video);
}
