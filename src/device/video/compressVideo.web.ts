/*
 * Converts a video to MP4 with H.264 pictures and AAC sound inside the browser. `compressVideo`
 * checks for an encoder and turns failures into null; `convertVideo` reads the source, sets up the
 * conversion and runs it in memory.
 */
import type { InputAudioTrack } from 'mediabunny';
import type { UploadOptions } from '../files/postFile';
import type { FileData } from '../files/readFile';
import { mediabunnyModule } from './mediabunnyModule';
import { targetBitrateOf, targetSizeOf } from './videoLimits';

const AUDIO_BITRATE = 128_000;

async function loadMediabunny() {
  // The AAC encoder takes its imports from `kit` as it loads, so this must be filled before that
  // import.
  mediabunnyModule.kit = await import('mediabunny');
  return mediabunnyModule.kit;
}

/** Loads an AAC encoder if the browser has none. Videos with AAC sound don't need it. */
async function loadAudioEncoder(sound: InputAudioTrack | null) {
  const { canEncodeAudio } = await loadMediabunny();
  // No encoder is loaded for a silent video, for sound that is AAC already, or where the browser
  // can encode AAC itself.
  if (!sound || (await sound.getCodec()) === 'aac' || (await canEncodeAudio('aac'))) return;
  (await import('@mediabunny/aac-encoder')).registerAacEncoder();
}

async function convertVideo(blob: Blob, { onProgress, signal }: UploadOptions) {
  const { ALL_FORMATS, BlobSource, BufferTarget, Conversion, Input, Mp4OutputFormat, Output, Quality } =
    await loadMediabunny();
  const input = new Input({ source: new BlobSource(blob), formats: ALL_FORMATS });
  const sound = await input.getPrimaryAudioTrack();
  await loadAudioEncoder(sound);
  const seconds = await input.computeDuration();
  const target = new BufferTarget();
  const conversion = await Conversion.init({
    input,
    output: new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target }),
    tracks: 'primary',
    // Display sizes take rotation into account, so an upright film stays upright. The bitrate
    // depends on the source's size and length.
    video: async (track) => ({
      codec: 'avc',
      ...targetSizeOf(await track.getDisplayWidth(), await track.getDisplayHeight()),
      fit: 'fill',
      quality: new Quality({ bitrate: targetBitrateOf(blob.size, seconds) }),
    }),
    audio: { codec: 'aac', ...((await sound?.getCodec()) !== 'aac' && { bitrate: AUDIO_BITRATE }) },
    tags: {},
    showWarnings: false,
  });
  // Reject the result if a track, such as the sound, would be missing.
  if (!conversion.isValid || conversion.discardedTracks.length) return null;
  conversion.onProgress = onProgress;
  const cancel = () => void conversion.cancel();
  signal?.addEventListener('abort', cancel);
  // The listener goes whether the conversion ends well or not, so a later abort doesn't reach a
  // finished one.
  await conversion.execute().finally(() => signal?.removeEventListener('abort', cancel));
  return target.buffer;
}

/** Returns the video as a small MP4 that plays everywhere, or null if the browser can't create one. */
export async function compressVideo(
  { body }: FileData,
  _info: unknown,
  uploadOptions: UploadOptions,
): Promise<FileData | null> {
  if (!('VideoEncoder' in globalThis)) return null;
  // An unreadable source or a failing encoder ends here as null.
  const buffer = await convertVideo(body instanceof Blob ? body : new Blob([body]), uploadOptions).catch(
    () => null,
  );
  return buffer && { body: new Blob([buffer]), size: buffer.byteLength, type: 'video/mp4' };
}
