import { registerAacEncoder } from '@mediabunny/aac-encoder';
import { AudioBufferSource, BufferTarget, CanvasSource, Mp4OutputFormat, Output, Quality } from 'mediabunny';
import { CLIPS } from './clips';
import { HEIGHT, WIDTH } from './scene';
import { durationOf, play } from './tune';

const FRAMES_PER_SECOND = 24;
const AUDIO_BITRATE = 48_000;

const toBase64 = async (blob: Blob) => {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  let text = '';
  for (const byte of bytes) text += String.fromCharCode(byte);
  return btoa(text);
};

/** Renders and encodes a clip; returns the video and its first frame. */
async function record(name: string, maxBytes: number) {
  const { effects, tune } = CLIPS.find((clip) => clip.name === name)!;
  const picture = await createImageBitmap(await (await fetch(`/photos/${name}.webp`)).blob());
  const canvas = new OffscreenCanvas(WIDTH, HEIGHT);
  const context = canvas.getContext('2d')!;
  const seconds = durationOf(tune);
  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target });
  const bitrate = Math.floor((8 * maxBytes) / seconds - AUDIO_BITRATE - 8000);
  const videoSource = new CanvasSource(canvas, {
    codec: 'avc',
    quality: new Quality({ bitrate }),
    keyFrameInterval: 10,
  });
  const sound = new AudioBufferSource({ codec: 'aac', quality: new Quality({ bitrate: AUDIO_BITRATE }) });
  output.addVideoTrack(videoSource, { frameRate: FRAMES_PER_SECOND });
  output.addAudioTrack(sound);
  await output.start();
  await sound.add(await play(tune));
  const frames = Math.floor(seconds * FRAMES_PER_SECOND);
  let first = '';
  for (let frame = 0; frame < frames; frame++) {
    const frameProgress = frame / frames;
    for (const move of effects) move({ context, picture, frameProgress, beat: frameProgress * tune.beats });
    first ||= await toBase64(await canvas.convertToBlob({ type: 'image/webp', quality: 0.75 }));
    await videoSource.add(frame / FRAMES_PER_SECOND, 1 / FRAMES_PER_SECOND);
  }
  await output.finalize();
  return { film: await toBase64(new Blob([target.buffer!])), first };
}

registerAacEncoder();
Object.assign(globalThis, { record, names: CLIPS.map(({ name }) => name) });
