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

/** The video as a small MP4 that plays everywhere; null where the device can't make one. */
export async function compressVideo(
  picked: FileData,
  info: VideoInfo | null,
  sending: UploadOptions,
): Promise<FileData | null> {
  const { body, size } = picked;
  const { onProgress, signal } = sending;
  // The converter itself would end an app that was built without it, as Expo Go is.
  if (!TurboModuleRegistry.get('NitroModules')) return null;
  // An Android phone makes the pictures anew and calls any sound AAC: what a good camera has recorded would play nowhere.
  if (PLATFORM === 'android' && info?.soundsEverywhere === false) return null;
  const { Video } = await import('react-native-compressor');
  const targetSize = info && targetSizeOf(info.width, info.height);
  let id = '';
  let stop = () => {};
  // An Android phone that is stopped in the last moment never answers.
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
    // With one video, it stops all others that are made at the time.
    const isInterrupted = wasInterrupted || /cancelled/.test((error as Error).message);
    if (!isInterrupted || signal?.aborted) return null;
  } finally {
    listening.remove();
    signal?.removeEventListener('abort', stop);
  }
  // An iPhone ends it when another app comes to the front.
  await waitUntilActive();
  return compressVideo(picked, info, sending);
}
