/*
 * Converts a video in the browser to an MP4 held in memory, with H.264 pictures and AAC sound.
 * `shrinkVideo` passes a blob to `convert` and wraps the finished buffer. Errors and cancellation
 * both end as null, so a caller has to check the signal to tell them apart.
 */
import type { InputAudioTrack } from 'mediabunny';
import type { Sending } from '../files/postFile';
import type { FileData } from '../files/readFile';
import { converter } from './converter';
import { bitsFor, sizeFor } from './shape';

const SOUND_BITS = 128_000;

async function kit() {
  converter.kit = await import('mediabunny');
  return converter.kit;
}

/** Sound that phones record stays as it is; for any other, some browsers lack the way that all phones can read. */
async function prepareSound(sound: InputAudioTrack | null) {
  const { canEncodeAudio } = await kit();
  // An encoder is registered only if the sound must be converted and the browser can't do it. This
  // has to precede `Conversion.init`, which checks what can be encoded.
  if (!sound || (await sound.getCodec()) === 'aac' || (await canEncodeAudio('aac'))) return;
  (await import('@mediabunny/aac-encoder')).registerAacEncoder();
}

async function convert(blob: Blob, { onProgress, signal }: Sending) {
  const { ALL_FORMATS, BlobSource, BufferTarget, Conversion, Input, Mp4OutputFormat, Output, Quality } =
    await kit();
  const input = new Input({ source: new BlobSource(blob), formats: ALL_FORMATS });
  const sound = await input.getPrimaryAudioTrack();
  await prepareSound(sound);
  const seconds = await input.computeDuration();
  const target = new BufferTarget();
  const conversion = await Conversion.init({
    input,
    output: new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target }),
    tracks: 'primary',
    // For example, 1080 × 1920 becomes 720 × 1280, and 6 MB lasting 60 seconds get 1.2 Mbit/s.
    video: async (track) => ({
      codec: 'avc',
      ...sizeFor(await track.getDisplayWidth(), await track.getDisplayHeight()),
      fit: 'fill',
      quality: new Quality({ bitrate: bitsFor(blob.size, seconds) }),
    }),
    audio: { codec: 'aac', ...((await sound?.getCodec()) !== 'aac' && { bitrate: SOUND_BITS }) },
    tags: {},
    showWarnings: false,
  });
  // Half of a video is none.
  if (!conversion.isValid || conversion.discardedTracks.length) return null;
  conversion.onProgress = onProgress;
  const stop = () => void conversion.cancel();
  signal?.addEventListener('abort', stop);
  // Cancelling makes `execute` reject, which `shrinkVideo` turns into null.
  await conversion.execute().finally(() => signal?.removeEventListener('abort', stop));
  return target.buffer;
}

/** The video as a small MP4 that plays everywhere; null where the browser can't make one. */
export async function shrinkVideo(
  { body }: FileData,
  _film: unknown,
  sending: Sending,
): Promise<FileData | null> {
  // Checked first, so that a browser without the encoder doesn't load the library.
  if (!('VideoEncoder' in globalThis)) return null;
  const made = await convert(body instanceof Blob ? body : new Blob([body]), sending).catch(() => null);
  return made && { body: new Blob([made]), size: made.byteLength, type: 'video/mp4' };
}
