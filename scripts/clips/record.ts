import { registerAacEncoder } from '@mediabunny/aac-encoder';
import { AudioBufferSource, BufferTarget, CanvasSource, Mp4OutputFormat, Output, Quality } from 'mediabunny';
import { CLIPS } from './clips';
import { HEIGHT, WIDTH } from './scene';
import { play, secondsOf } from './tune';

const FRAMES_PER_SECOND = 24;
const SOUND_BITS = 48_000;

const toText = async (blob: Blob) => {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  let text = '';
  for (const byte of bytes) text += String.fromCharCode(byte);
  return btoa(text);
};

/** Draws and plays a clip, and answers the film and its first picture. */
async function record(name: string, most: number) {
  const { moves, tune } = CLIPS.find((clip) => clip.name === name)!;
  const picture = await createImageBitmap(await (await fetch(`/photos/${name}.webp`)).blob());
  const canvas = new OffscreenCanvas(WIDTH, HEIGHT);
  const context = canvas.getContext('2d')!;
  const seconds = secondsOf(tune);
  const target = new BufferTarget();
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target });
  const bitrate = Math.floor((8 * most) / seconds - SOUND_BITS - 8000);
  const film = new CanvasSource(canvas, {
    codec: 'avc',
    quality: new Quality({ bitrate }),
    keyFrameInterval: 10,
  });
  const sound = new AudioBufferSource({ codec: 'aac', quality: new Quality({ bitrate: SOUND_BITS }) });
  output.addVideoTrack(film, { frameRate: FRAMES_PER_SECOND });
  output.addAudioTrack(sound);
  await output.start();
  await sound.add(await play(tune));
  const frames = Math.floor(seconds * FRAMES_PER_SECOND);
  let first = '';
  for (let frame = 0; frame < frames; frame++) {
    const part = frame / frames;
    for (const move of moves) move({ context, picture, part, beat: part * tune.beats });
    first ||= await toText(await canvas.convertToBlob({ type: 'image/webp', quality: 0.75 }));
    await film.add(frame / FRAMES_PER_SECOND, 1 / FRAMES_PER_SECOND);
  }
  await output.finalize();
  return { film: await toText(new Blob([target.buffer!])), first };
}

registerAacEncoder();
Object.assign(globalThis, { record, names: CLIPS.map(({ name }) => name) });
