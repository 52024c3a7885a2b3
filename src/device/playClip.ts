import { PLATFORM } from '../core/settings/platform';

const files = new Map<string, string>();

/** Not every phone's player opens data addresses, so a clip is laid down as a file first. */
async function fileOf(name: string, clip: string) {
  const known = files.get(name);
  if (known) return known;
  const { File, Paths } = await import('expo-file-system');
  const file = new File(Paths.cache, `${name}.wav`);
  file.create({ overwrite: true });
  await file.write(
    Uint8Array.from(atob(clip.slice(clip.indexOf(',') + 1)), (letter) => letter.charCodeAt(0)),
  );
  files.set(name, file.uri);
  return file.uri;
}

/** The videos that sound now. */
export const aloud = new Set<object>();

/** Left to itself, each clip stops the music of another app and the reel of this one, and rings on a silent phone. */
const MODE = { interruptionMode: 'mixWithOthers', playsInSilentMode: false } as const;
let setting: Promise<void> | undefined;

async function ready() {
  const audio = await import('expo-audio');
  // An iPhone has one for the whole app: each video sets it to its own, and one that sounds would fall silent by ours.
  const isDue = PLATFORM === 'ios' ? !aloud.size : !setting;
  if (isDue) setting = audio.setAudioModeAsync(MODE).catch(() => {});
  await setting;
  return audio;
}

/** All of them are over by then. */
const OVER_MS = 5000;

export async function playClip(name: string, clip: string, volume: number) {
  const { createAudioPlayer } = await ready();
  const player = createAudioPlayer({ uri: await fileOf(name, clip) }, { keepAudioSessionActive: true });
  player.volume = volume;
  player.play();
  // A silent phone never says that it has played one.
  setTimeout(() => {
    player.remove();
    // Left at that, an Android phone keeps the whole of it, its sound output too, until memory is tidied.
    player.release();
  }, OVER_MS);
}
