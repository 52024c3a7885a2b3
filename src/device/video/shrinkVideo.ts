import type { File as PhoneFile } from 'expo-file-system';
import { AppState, TurboModuleRegistry } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import type { Sending } from '../files/postFile';
import { type FileData, readFile } from '../files/readFile';
import type { Film } from './film';
import { bitsFor, sizeFor } from './shape';

const USUAL_SIZE = 1280;

const untilInFront = () =>
  new Promise<void>((resolve) => {
    if (AppState.currentState === 'active') return resolve();
    const listening = AppState.addEventListener('change', (state) => {
      if (state !== 'active') return;
      listening.remove();
      resolve();
    });
  });

/** The video as a small MP4 that plays everywhere; null where the device can't make one. */
export async function shrinkVideo(
  picked: FileData,
  film: Film | null,
  sending: Sending,
): Promise<FileData | null> {
  const { body, size } = picked;
  const { onProgress, signal } = sending;
  // The converter itself would end an app that was built without it, as Expo Go is.
  if (!TurboModuleRegistry.get('NitroModules')) return null;
  // An Android phone makes the pictures anew and calls any sound AAC: what a good camera has recorded would play nowhere.
  if (PLATFORM === 'android' && film?.soundsEverywhere === false) return null;
  const { Video } = await import('react-native-compressor');
  const shared = film && sizeFor(film.width, film.height);
  let id = '';
  let stop = () => {};
  // An Android phone that is stopped in the last moment never answers.
  const stopped = new Promise<null>((resolve) => {
    stop = () => {
      Video.cancelCompression(id);
      resolve(null);
    };
  });
  let hasLeft = false;
  const listening = AppState.addEventListener('change', () => {
    hasLeft = true;
  });
  try {
    const making = Video.compress(
      (body as PhoneFile).uri,
      {
        compressionMethod: 'manual',
        maxSize: shared ? Math.max(shared.width, shared.height) : USUAL_SIZE,
        bitrate: bitsFor(size, film?.seconds ?? 0),
        minimumFileSizeForCompress: 0,
        getCancellationId(given) {
          id = given;
        },
      },
      onProgress,
    );
    signal?.addEventListener('abort', stop);
    const made = await Promise.race([making, stopped]);
    return made === null ? null : { ...(await readFile(made)), type: 'video/mp4' };
  } catch (error) {
    // With one video, it stops all others that are made at the time.
    const isInterrupted = hasLeft || /cancelled/.test((error as Error).message);
    if (!isInterrupted || signal?.aborted) return null;
  } finally {
    listening.remove();
    signal?.removeEventListener('abort', stop);
  }
  // An iPhone ends it when another app comes to the front.
  await untilInFront();
  return shrinkVideo(picked, film, sending);
}
