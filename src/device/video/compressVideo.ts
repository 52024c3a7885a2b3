import type { File as PhoneFile } from 'expo-file-system';
import { AppState, TurboModuleRegistry } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import type { UploadOptions } from '../files/postFile';
import { type FileData, readFile } from '../files/readFile';
import { targetBitrateOf, targetSizeOf } from './videoLimits';
import type { VideoInfo } from './videoParser';

const DEFAULT_LONG_SIDE = 1280;

const waitUntilActive = () =>
  new Promise<void>((resolve) => {
    if (AppState.currentState === 'active') return resolve();
    const listening = AppState.addEventListener('change', (state) => {
      if (state !== 'active') return;
      listening.remove();
      resolve();
    });
  });

/** Returns the video as a small MP4 that plays everywhere, or null if the device can't create one. */
export async function compressVideo(
  sourceFile: FileData,
  info: VideoInfo | null,
  uploadOptions: UploadOptions,
): Promise<FileData | null> {
  const { body, size } = sourceFile;
  const { onProgress, signal } = uploadOptions;
  // The compressor module crashes apps that were built without it, such as Expo Go.
  if (!TurboModuleRegistry.get('NitroModules')) return null;
  // Android: the compressor copies unsupported audio unchanged but labels it AAC, so the video wouldn't play
  // anywhere.
  if (PLATFORM === 'android' && info?.soundsEverywhere === false) return null;
  const { Video } = await import('react-native-compressor');
  const targetSize = info && targetSizeOf(info.width, info.height);
  let id = '';
  let stop = () => {};
  // Android: if cancelled near the end, the compression's promise never settles, so race it against this one.
  const cancelled = new Promise<null>((resolve) => {
    stop = () => {
      Video.cancelCompression(id);
      resolve(null);
    };
  });
  let wasInterrupted = false;
  const listening = AppState.addEventListener('change', () => {
    wasInterrupted = true;
  });
  try {
    const compression = Video.compress(
      (body as PhoneFile).uri,
      {
        compressionMethod: 'manual',
        maxSize: targetSize ? Math.max(targetSize.width, targetSize.height) : DEFAULT_LONG_SIDE,
        bitrate: targetBitrateOf(size, info?.seconds ?? 0),
        minimumFileSizeForCompress: 0,
        getCancellationId(cancellationId) {
          id = cancellationId;
        },
      },
      onProgress,
    );
    signal?.addEventListener('abort', stop);
    const compressedUri = await Promise.race([compression, cancelled]);
    return compressedUri === null ? null : { ...(await readFile(compressedUri)), type: 'video/mp4' };
  } catch (error) {
    // The module also reports "cancelled" when another video's compression was cancelled. Retry in that case.
    const isInterrupted = wasInterrupted || /cancelled/.test((error as Error).message);
    if (!isInterrupted || signal?.aborted) return null;
  } finally {
    listening.remove();
    signal?.removeEventListener('abort', stop);
  }
  // iOS stops the encoder when another app comes to the foreground.
  await waitUntilActive();
  return compressVideo(sourceFile, info, uploadOptions);
}
